/** Screenshots are read on this computer: only their text is ever sent. */
import { several } from '../../../base/format';
import { attach } from '../attachments';
import type { Attachment } from '../state';
import { cut, scaleFor } from './bands';

/** Beside the page file, with all that it loads. */
const WORKER = 'screenshot/worker.js';
const MOST_SIGNS = 12_000;

export interface Order {
  band: ImageBitmap;
  /** How many times as large it is read. */
  scale: number;
}
export type Reading = { text: string } | { error: string };

async function readBand(order: Order): Promise<string> {
  const worker = new Worker(new URL(WORKER, document.baseURI), { name: 'Screenshot' });
  try {
    const reading = await new Promise<Reading>((resolve) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => resolve({ error: message || `${WORKER} cannot be loaded` });
      worker.postMessage(order, [order.band]);
    });
    if ('error' in reading) throw new Error(reading.error);
    return reading.text;
  } finally {
    worker.terminate();
  }
}

async function textIn(picture: Blob): Promise<string> {
  const drawing = await createImageBitmap(picture);
  const scale = scaleFor(drawing.width, drawing.height);
  const bands = await cut(drawing, scale);
  return (await Promise.all(bands.map((band) => readBand({ band, scale })))).join('\n');
}

async function readScreenshot(picture: Blob): Promise<Attachment> {
  const text = await textIn(picture).catch((cause) => {
    console.warn('[ask] screenshot:', cause);
    throw new Error('The screenshot could not be read. Paste the lines as text, or use Attach my logs.', { cause });
  });
  const lines = text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
  if (!lines.length)
    throw new Error('No text could be read from that picture. Try a sharper screenshot, or use Attach my logs.');
  return {
    label: `${several(lines.length, 'line')} read`,
    text: lines.join('\n').slice(0, MOST_SIGNS),
  };
}

export const isPicture = ({ type }: Blob): boolean => type.startsWith('image/');

export async function attachScreenshot(picture: Blob | undefined): Promise<void> {
  if (picture && isPicture(picture)) await attach('shot', 'reading the screenshot…', () => readScreenshot(picture));
}
