const PLACES = 20;

/** Where to look at something long: at its beginning, at its end and between. */
export function stretches(total: number, length: number): [from: number, to: number][] {
  if (total <= length * PLACES) return [[0, total]];
  return Array.from({ length: PLACES }, (_, at) => {
    const from = Math.floor(((total - length) * at) / (PLACES - 1));
    return [from, from + length];
  });
}
