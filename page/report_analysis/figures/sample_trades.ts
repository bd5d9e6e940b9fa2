import { pad2 } from '../format';
import type { Trade } from '../types';

const MINUTE = 60_000;

const text = (ms: number): string => {
  const date = new Date(ms);
  const day = [date.getUTCFullYear(), pad2(date.getUTCMonth() + 1), pad2(date.getUTCDate())].join('.');
  return `${day} ${[date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds()].map(pad2).join(':')}`;
};

/** For tests: closed positions of an hour each, one an hour from Monday 1 January 2024 on, with what differs given. */
export const trades = (list: readonly Partial<Trade>[]): Trade[] =>
  list.map((own, at) => {
    const start = Date.UTC(2024, 0, 1, at);
    return {
      n: at + 1,
      entry_time: text(start),
      exit_time: text(start + 59 * MINUTE),
      dir: 'buy',
      vol: 0.1,
      entry_price: 2000,
      exit_price: 2001,
      tp: 0,
      sl: 0,
      pnl: 0,
      balance: 0,
      comment: '',
      swap: 0,
      hour: new Date(start).getUTCHours(),
      dow: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'][new Date(start).getUTCDay()]!,
      date: text(start).slice(0, 10),
      month: text(start).slice(0, 7),
      hold_min: 59,
      move: 0,
      partials: 1,
      exit_comments: '',
      ...own,
    };
  });

export const results = (...pnls: number[]): Trade[] => trades(pnls.map((pnl) => ({ pnl })));
