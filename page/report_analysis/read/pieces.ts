/** Long files are read piece by piece, so that the page can paint and answer meanwhile. */
import { encodingOf } from '../../base/text_file';

export type Bytes = Uint8Array<ArrayBuffer>;

/** Shows how far a load is, in percent, and lets the page paint and answer. */
export type Progress = (percent: number, label: string) => Promise<void>;

/** Awaited between two pieces: how much is read, from 0 to 1. */
export type Advance = (share: number) => Promise<void>;

/** Reading takes about half of a load. */
export const along =
  (progress: Progress, label: string): Advance =>
  (share) =>
    progress(10 + 50 * share, label);

const PIECE = 1 << 16;

/** The browser hands over 2 MB of a file at once, which take too long to unpack or to read in one go. */
export const inPieces = () =>
  new TransformStream<Bytes, Bytes>({
    transform(bytes, out) {
      for (let at = 0; at < bytes.length; at += PIECE) out.enqueue(bytes.subarray(at, at + PIECE));
    },
  });

/** Hands streams on, one after the other, and tells how much of their `size` bytes has gone through. */
export function following(size: number, advance: Advance) {
  let done = 0;
  return async function* (stream: AsyncIterable<Bytes>): AsyncGenerator<Bytes> {
    for await (const bytes of stream) {
      yield bytes;
      done += bytes.length;
      await advance(done / size);
    }
  };
}

/** The text of a stream in pieces that end with `end`, such as "</tr>"; what follows the last one comes last. */
export async function* textPieces(stream: AsyncIterable<Bytes>, end: string): AsyncGenerator<string> {
  let decoder: TextDecoder | undefined;
  let rest = '';
  for await (const bytes of stream) {
    decoder ??= new TextDecoder(encodingOf(bytes));
    const text = decoder.decode(bytes, { stream: true });
    const found = text.lastIndexOf(end);
    if (found < 0) {
      rest += text;
      continue;
    }
    yield rest + text.slice(0, found + end.length);
    rest = text.slice(found + end.length);
  }
  yield rest + (decoder?.decode() ?? '');
}

/** A text of its own: a part of a longer one keeps all of that in memory. Short parts are copied anyway. */
export const ownText = (text: string): string => (text.length < 13 ? text : ` ${text}`.slice(1));
