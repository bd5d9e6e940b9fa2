/** What a line is about, whatever value it gives. */
function shapeOf(line: string): string {
  const trimmed = line.trim().replace(/\s+/g, ' ');
  const value = trimmed.indexOf('=', 1);
  if (value > 0) return trimmed.slice(0, value + 1);
  const plain = trimmed.replace(/"[^"]*"/g, '""').replace(/\d/g, '#');
  return plain === trimmed ? trimmed.slice(0, 25) : plain;
}

/** The lines of a text that another one lacks. */
function linesOnlyIn(text: string, other: string): string[] {
  const known = new Set(other.split('\n'));
  return text.split('\n').filter((line) => !known.has(line));
}

/** Lines of the trader's source that are gone from the patched one, with none in their place. */
export function findLostLines(before: string, after: string): string[] {
  const added = linesOnlyIn(after, before);
  const shapes = new Set(added.map(shapeOf));
  const parts = new Set(added.map((line) => line.trim()));
  const isPartedAt = (line: string, at: number) =>
    parts.has(line.slice(0, at).trim()) && parts.has(line.slice(at).trim());
  // New lines may stand behind a brace or statement in the middle of a line.
  const isParted = (line: string) =>
    Array.from(line.matchAll(/[{;]/g)).some(({ index }) => isPartedAt(line, index + 1));
  return linesOnlyIn(before, after).filter((line) => line.trim() && !shapes.has(shapeOf(line)) && !isParted(line));
}
