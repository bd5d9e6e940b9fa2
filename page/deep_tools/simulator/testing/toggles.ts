import type { Toggles } from '../types';

/** For tests: the page's toggles as it opens. */
export const OFF: Toggles = {
  hours: { on: false, val: [] },
  dow: { on: false, val: [] },
  lot: { on: false, val: 0.7 },
  daily: { on: false, val: 500 },
  consec: { on: false, max: 3, skip: 3 },
  hold: { on: false, val: 30 },
  tp: { on: false, val: 200 },
  sl: { on: false, val: 100 },
  maxloss: { on: false, val: 200 },
  dir: { on: false, val: 'buy' },
  profit: { on: false, val: 1000 },
};
