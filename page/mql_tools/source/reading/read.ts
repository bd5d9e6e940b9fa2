import { readTextFile } from '../../../base/text_file';
import { withPlainEnds } from './line_ends';
import { plainText } from './rich_text';

/** What the file choosers offer. */
export const SOURCE_FILES = '.mq5,.mql5,.txt';
export const isSourceFile = (name: string): boolean => /\.(mq5|mql5|txt)$/i.test(name);

/** In characters. Even sources that other programs write stay below it, and longer texts would hold the page. */
const MOST = 2_000_000;
export const isTooLong = (text: string): boolean => text.length > MOST;
export const TOO_LONG = 'Longer than any MQL5 source: at most two million characters are read';

/** Some programs end a text with a zero. In UTF-16, a single byte of it is half a character. */
const END_MARK = /[\0\uFFFD]$/;

/** Every source passes through here: what its author wrote, with line ends as in a text box. */
export const cleanSource = (text: string): string =>
  isTooLong(text) ? text : plainText(withPlainEnds(text.replace(/^\uFEFF/, '').replace(END_MARK, '')));

/** Of a file that is too long it reads as much as shows that; a character takes up to four bytes. */
export const readSource = async (file: Blob): Promise<string> =>
  cleanSource(await readTextFile(file.slice(0, 4 * (MOST + 1))));

/**
 * Reads what is given to one place of the page. Of two files in a row the later one counts, whichever is read first,
 * and the other one gives nothing. A call without a file drops the one that is still being read.
 */
export function sourceReader(): (file?: Blob) => Promise<string | undefined> {
  let latest: Blob | undefined;
  return async (file) => {
    latest = file;
    const text = file && (await readSource(file));
    return latest === file ? text : undefined;
  };
}
