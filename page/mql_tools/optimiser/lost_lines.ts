/** What a line is about, whatever value it gives. */
function shapeOf(line: string): string {
  const trimmed = line.trim().replace(/\s+/g, ' ');
  const value = trimmed.indexOf('=', 1);
  if (value > 0) return trimmed.slice(0, value + 1);
  const plain = trimmed.replace(/"[^"]*"/g, '""').replace(/\d/g, '#');
  return plain === trimmed ? trimmed.slice(0, 25) : plain;
}

/** The lines that are missing among others. */
function missingIn(others: readonly string[], lines: readonly string[]): string[] {
  const known = new Set(others);
  return lines.filter((line) => !known.has(line));
}

/** Lines of the trader's source that are gone from the patched one, with none in their place. */
export function findLostLines(before: string, after: string): string[] {
  const [old, now] = [before.split('\n'), after.split('\n')];
  const gone = missingIn(now, old).filter((line) => line.trim());
  if (!gone.length) return [];
  const added = missingIn(old, now);
  const shapes = new Set(added.map(shapeOf));
  const parts = new Set(added.map((line) => line.trim()));
  const isPartedAt = (line: string, at: number) =>
    parts.has(line.slice(0, at).trim()) && parts.has(line.slice(at).trim());
  // New lines may stand behind a brace or statement in the middle of a line.
  const isParted = (line: string) =>
    Array.from(line.matchAll(/[{;]/g)).some(({ index }) => isPartedAt(line, index + 1));
  return gone.filter((line) => !shapes.has(shapeOf(line)) && !isParted(line));
}
