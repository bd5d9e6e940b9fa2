const MARKS: Record<string, string> = { '255 254': 'utf-16le', '254 255': 'utf-16be' };

/** MetaTrader and MetaEditor write UTF-16 as well as UTF-8: the first two bytes say which. */
export const encodingOf = (bytes: Uint8Array): string => MARKS[`${bytes[0]} ${bytes[1]}`] ?? 'utf-8';

export const decodeText = (bytes: Uint8Array): string => new TextDecoder(encodingOf(bytes)).decode(bytes);

export const readTextFile = async (file: Blob): Promise<string> => decodeText(new Uint8Array(await file.arrayBuffer()));
