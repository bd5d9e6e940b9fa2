/** Prices on which the four ticks that a trial makes of each bar, and the bar that the Lab sees, tell the same story. */

const STEP = 0.1;
const START = Date.UTC(2024, 4, 6); // a Monday

export interface Market {
  /** A price file: the format of both. */
  text: string;
  /** When the price begins to move, as the trial's `start`. */
  start: string;
}

const clock = (minute: number): string =>
  new Date(START + minute * 60_000).toISOString().slice(0, 16).replaceAll('-', '.').replace('T', ' ');

/**
 * Each minute opens where the last one closed and moves by 0.10 or not at all, in waves. Before that comes a flat stretch
 * in which all averages arrive at the same price. The first minute of each M5 bar stands still, so that what happens on the
 * ticks after an entry happens at its price.
 */
export function market({ flat = 400, minutes = 6000, seed = 10 } = {}): Market {
  let state = seed;
  const chance = (below: number): number => {
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return (state >> 8) % below;
  };
  let tenths = 20_000;
  let way = 1;
  const lines = Array.from({ length: flat + minutes }, (_, minute) => {
    const open = tenths;
    if (minute >= flat && minute % 5) {
      if (chance(45) === 0) way = -way;
      const dice = chance(10);
      tenths += dice < 6 ? way : dice < 8 ? -way : 0;
    }
    const [from, to] = [open * STEP, tenths * STEP];
    const prices = [from, Math.max(from, to), Math.min(from, to), to].map((price) => price.toFixed(2));
    return [clock(minute), ...prices, 4 + chance(9)].join();
  });
  return { text: `time,open,high,low,close,volume\n${lines.join('\n')}\n`, start: clock(flat) };
}
