import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { launch } from '../testing/browser';

const folder = join(import.meta.dirname, '../../build/sample_videos');

/** A second or two of a moving line under the video's name, as the browser's own recorder writes them. */
const record = (name: string) => `(async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  let tick = 0;
  const drawing = setInterval(() => {
    pen.fillStyle = '#10151d';
    pen.fillRect(0, 0, 640, 360);
    pen.fillStyle = '#e8edf4';
    pen.font = '32px sans-serif';
    pen.fillText(${JSON.stringify(name)}, 60, 170);
    pen.fillRect(60, 200, 26 * ++tick, 6);
  }, 100);
  const recorder = new MediaRecorder(canvas.captureStream(10), { mimeType: 'video/mp4' });
  const parts = [];
  // On a busy computer the encoder takes its time to start; until then there is nothing to stop.
  const started = new Promise((done) => {
    recorder.ondataavailable = ({ data }) => {
      parts.push(data);
      if (data.size) done();
    };
  });
  recorder.start(500);
  await started;
  await new Promise((done) => setTimeout(done, 1000));
  await new Promise((done) => { recorder.onstop = done; recorder.stop(); });
  clearInterval(drawing);
  const reader = new FileReader();
  await new Promise((done) => { reader.onload = done; reader.readAsDataURL(new Blob(parts)); });
  return reader.result.slice(reader.result.indexOf(',') + 1);
})()`;

async function recordAll(names: string[]): Promise<void> {
  const browser = await launch();
  try {
    const page = await browser.newPage();
    mkdirSync(folder, { recursive: true });
    await Promise.all(
      names.map(async (name) => {
        const text = await page.evaluate<string>(record(name));
        writeFileSync(join(folder, `${name}.mp4`), Buffer.from(text, 'base64'));
      }),
    );
  } finally {
    await browser.close();
  }
}

let recording: Promise<void> | undefined;

/** Recorded at the first request and kept beside the build. */
export async function sampleVideos(names: string[]): Promise<Map<string, Buffer>> {
  const missing = names.filter((name) => !existsSync(join(folder, `${name}.mp4`)));
  if (missing.length) {
    recording ??= recordAll(missing).finally(() => {
      recording = undefined;
    });
    await recording;
  }
  return new Map(names.map((name) => [name, readFileSync(join(folder, `${name}.mp4`))]));
}
