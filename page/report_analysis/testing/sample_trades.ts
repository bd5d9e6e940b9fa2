import { timeText } from '../../base/format';
import { timeFields } from '../read/deals';
import type { Trade } from '../types';

/** For tests: one position of 59 minutes for each hour from Monday 1 January 2024 on. `list` gives what differs. */
export const trades = (list: readonly Partial<Trade>[]): Trade[] =>
  list.map((own, at) => {
    const entry_time = timeText(Date.UTC(2024, 0, 1, at));
    const exit_time = timeText(Date.UTC(2024, 0, 1, at, 59));
    return {
      n: at + 1,
      entry_time,
      exit_time,
      dir: 'buy',
      vol: 0.1,
      entry_price: 2000,
      exit_price: 2001,
      tp: 0,
      sl: 0,
      pnl: 0,
      price_pnl: own.pnl ?? 0,
      balance: 0,
      comment: '',
      swap: 0,
      move: 0,
      partials: 1,
      exit_comments: '',
      ...timeFields(entry_time, exit_time),
      ...own,
    };
  });

export const results = (...pnls: number[]): Trade[] => trades(pnls.map((pnl) => ({ pnl })));
