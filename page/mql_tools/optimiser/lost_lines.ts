/** What a line is about, whatever value it gives. */
function shapeOf(line: string): string {
  const trimmed = line.trim().replace(/\s+/g, ' ');
  const value = trimmed.indexOf('=', 1);
  if (value > 0) return trimmed.slice(0, value + 1);
  const plain = trimmed.replace(/"[^"]*"/g, '""').replace(/\d/g, '#');
  return plain === trimmed ? trimmed.slice(0, 25) : plain;
}

/** Lines of the trader's source that are gone from the patched one, with none in their place. */
export function findLostLines(before: string, after: string): string[] {
  const now = after.split('\n');
  const kept = new Set(now);
  const missing = before.split('\n').filter((line) => line.trim() && !kept.has(line));
  if (!missing.length) return [];
  const shapes = new Set(now.map(shapeOf));
  const parts = new Set(now.map((line) => line.trim()));
  const isPartedAt = (line: string, at: number) =>
    parts.has(line.slice(0, at).trim()) && parts.has(line.slice(at).trim());
  // New lines may stand behind a brace or statement in the middle of a line.
  const isParted = (line: string) =>
    Array.from(line.matchAll(/[{;]/g)).some(({ index }) => isPartedAt(line, index + 1));
  return missing.filter((line) => !shapes.has(shapeOf(line)) && !isParted(line));
}
