/** Reads the text of one picture in a thread of its own, which the page ends afterwards. */
import type { Reading } from './read';
import { scaleFor } from './scale';

/** What is used of the engine; its own functions have these names. */
interface TextReader {
  /** 0 when the language is there. */
  Init(folder: null, language: string, mode: number): number;
  SetVariable(name: string, value: string): void;
  /** Takes the file `/input`; 1 when it cannot. */
  SetImageFile(orientation: number, angle: number): number;
  Recognize(monitor: null): number;
  GetUTF8Text(): string;
}
interface Engine {
  FS: { writeFile(path: string, data: Uint8Array): void };
  TessBaseAPI: new () => TextReader;
}
declare const TesseractCore: () => Promise<Engine>;
declare const importScripts: (file: string) => void;

const NEURAL_NETWORK = 1;
const SETTINGS = {
  /** The page is one block of text. */
  tessedit_pageseg_mode: '6',
  preserve_interword_spaces: '1',
};

/** The picture enlarged on white, in shades of grey, in the plainest format there is. */
async function prepare(picture: Blob): Promise<Uint8Array> {
  const drawing = await createImageBitmap(picture);
  const scale = scaleFor(drawing.width, drawing.height);
  const [width, height] = [Math.round(drawing.width * scale), Math.round(drawing.height * scale)];
  const pen = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, width, height);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(drawing, 0, 0, width, height);
  const { data } = pen.getImageData(0, 0, width, height);
  const head = new TextEncoder().encode(`P5 ${width} ${height} 255\n`);
  const file = new Uint8Array(head.length + width * height);
  file.set(head);
  for (let from = 0, to = head.length; from < data.length; from += 4, to++)
    file[to] = 0.299 * data[from]! + 0.587 * data[from + 1]! + 0.114 * data[from + 2]!;
  return file;
}

async function languageData(): Promise<Uint8Array> {
  const { body } = await fetch('eng.traineddata.gz');
  const plain = new Response(body!.pipeThrough(new DecompressionStream('gzip')));
  return new Uint8Array(await plain.arrayBuffer());
}

async function startEngine(): Promise<Engine> {
  importScripts('tesseract-core-simd-lstm.js');
  return TesseractCore();
}

async function read(picture: Blob): Promise<string> {
  const [engine, language, image] = await Promise.all([startEngine(), languageData(), prepare(picture)]);
  engine.FS.writeFile('eng.traineddata', language);
  engine.FS.writeFile('/input', image);
  const reader = new engine.TessBaseAPI();
  if (reader.Init(null, 'eng', NEURAL_NETWORK) !== 0) throw new Error('the language data cannot be used');
  for (const [name, value] of Object.entries(SETTINGS)) reader.SetVariable(name, value);
  if (reader.SetImageFile(1, 0) === 1) throw new Error('the engine does not take the picture');
  reader.Recognize(null);
  return reader.GetUTF8Text();
}

const answer = (reading: Reading) => postMessage(reading);

addEventListener('message', async ({ data }: MessageEvent<Blob>) => {
  try {
    answer({ text: await read(data) });
  } catch (error) {
    answer({ error: String(error) });
  }
});
