const MARKS: Record<string, string> = { '255 254': 'utf-16le', '254 255': 'utf-16be' };

/** UTF-16 without its mark: of every letter in the Latin alphabet one byte is 0, and no other text holds one. */
function unmarked(bytes: Uint8Array): string | undefined {
  const zero = bytes.subarray(0, 1000).indexOf(0);
  return zero < 0 ? undefined : zero % 2 ? 'utf-16le' : 'utf-16be';
}

/** MetaTrader and MetaEditor write UTF-16 as well as UTF-8. */
export const encodingOf = (bytes: Uint8Array): string => MARKS[`${bytes[0]} ${bytes[1]}`] ?? unmarked(bytes) ?? 'utf-8';

export const decodeText = (bytes: Uint8Array): string => new TextDecoder(encodingOf(bytes)).decode(bytes);

export const readTextFile = async (file: Blob): Promise<string> => decodeText(new Uint8Array(await file.arrayBuffer()));
