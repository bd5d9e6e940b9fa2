import { encodingOf } from '../../base/text_file';

/** A long file is read in pieces: the page runs between them, and never holds more than one. */
const PIECE = 1 << 18;

/** Await it between two long steps, so that the page can answer clicks. */
export const letPageRun = (): Promise<void> => new Promise((goOn) => setTimeout(goOn));

/** Hands over the lines of a file, with the share of it that has been read, until `take` says no. */
export async function readLines(file: Blob, take: (lines: string[], share: number) => boolean): Promise<void> {
  let decoder: TextDecoder | undefined;
  let cut = '';
  for (let at = 0; at < file.size; at += PIECE) {
    const bytes = new Uint8Array(await file.slice(at, at + PIECE).arrayBuffer());
    decoder ??= new TextDecoder(encodingOf(bytes));
    const isLast = at + PIECE >= file.size;
    const lines = decoder.decode(bytes, { stream: !isLast }).split('\n');
    lines[0] = cut + lines[0];
    cut = isLast ? '' : lines.pop()!;
    const whole = lines.map((line) => (line.endsWith('\r') ? line.slice(0, -1) : line)).filter(Boolean);
    if (!take(whole, Math.min(1, (at + PIECE) / file.size))) return;
  }
}
