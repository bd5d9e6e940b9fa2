import { readTextFile } from '../../base/text_file';

/** Every intake passes its text through here: lines end with a line feed alone, as in a text box. */
export const normalised = (text: string): string => text.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n');

export const readSource = async (file: Blob): Promise<string> => normalised(await readTextFile(file));
