import { readTextFile } from '../../../base/text_file';
import { plainText } from './rich_text';

/** What the file choosers offer. */
export const SOURCE_FILES = '.mq5,.mql5,.txt';
export const isSourceFile = (name: string): boolean => /\.(mq5|mql5|txt)$/i.test(name);

/** Every source passes through here: what its author wrote, with line ends as in a text box. */
export const cleanSource = (text: string): string => plainText(text.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n'));

export const readSource = async (file: Blob): Promise<string> => cleanSource(await readTextFile(file));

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
