/**
 * Sources are read and changed with plain line ends. Those that came with Windows' ends leave with them, in added lines,
 * too; a text box keeps none, so that they are remembered here.
 */
const fromWindows = new Set<string>();

const count = (text: string, end: RegExp): number => text.match(end)?.length ?? 0;

export function withPlainEnds(text: string): string {
  const plain = text.replace(/\r\n?/g, '\n');
  if (count(text, /\r\n/g) > count(plain, /\n/g) / 2) fromWindows.add(plain.trim());
  return plain;
}

/** What somebody has typed into a source. */
export function followLineEnds(before: string, after: string): void {
  if (fromWindows.has(before.trim())) fromWindows.add(after.trim());
}

/** A changed copy of a source, as it goes out. */
export const withLineEndsOf = (source: string, changed: string): string =>
  fromWindows.has(source.trim()) ? changed.replace(/\n/g, '\r\n') : changed;
