/** One run of Deep Analysis fills three pages, step by step: each sees what the ones before it left. */
let waiting: ReturnType<typeof setTimeout>[] = [];

/** Runs a step of the chain in a moment, so that the page can draw what stands already. */
export function later(ms: number, step: () => void): void {
  waiting.push(setTimeout(step, ms));
}

/** The steps still to come belong to a run that has begun anew, or to a report that is no longer on display. */
export function dropSteps(): void {
  for (const step of waiting) clearTimeout(step);
  waiting = [];
}
