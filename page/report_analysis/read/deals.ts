import { DAY_NAMES, parseDate } from '../../base/format';
import { isPairPrice } from '../trade';
import type { Trade } from '../types';

/** One row of the report's Deals table. */
export interface Deal {
  time: string;
  type: 'buy' | 'sell';
  /** On netting accounts, one deal can close a position and open its opposite: "in/out". */
  dir: 'in' | 'out' | 'in/out';
  sym: string;
  vol: number;
  price: number;
  /** The ticket of the order that made the deal. */
  order: string;
  swap: number;
  profit: number;
  balance: number;
  comment: string;
}

export interface Stops {
  sl: number;
  tp: number;
}

/** An entry, and what the exits brought that closed it so far. */
export interface Position {
  entry: Deal;
  left: number;
  profit: number;
  swap: number;
  closed: number;
  /** Sum of exit price × volume. */
  worth: number;
  last: Deal;
  exits: number;
  comments: Set<string>;
}

export const cents = (amount: number): number => Math.round(amount * 100) / 100;
const points = (price: number): number => Math.round(price * 100000) / 100000;

/** The price distance won or lost. */
export function priceMove(dir: string, entry: number, exit: number): number {
  const distance = (exit - entry) * (dir === 'buy' ? 1 : -1);
  return isPairPrice(entry) ? points(distance) : cents(distance);
}

/** What a trade record says about its times. */
export function timeFields(
  entryTime: string,
  exitTime: string,
): Pick<Trade, 'hour' | 'dow' | 'date' | 'month' | 'hold_min'> {
  const entry = parseDate(entryTime);
  const exit = parseDate(exitTime);
  return {
    hour: entry?.getUTCHours() ?? 0,
    dow: entry ? DAY_NAMES[entry.getUTCDay()]! : '',
    date: entryTime.slice(0, 10),
    month: entryTime.slice(0, 7),
    hold_min: entry && exit ? Math.round((exit.getTime() - entry.getTime()) / 60_000) : 0,
  };
}

export const opened = (entry: Deal): Position => ({
  entry,
  left: entry.vol,
  profit: 0,
  swap: 0,
  closed: 0,
  worth: 0,
  last: entry,
  exits: 0,
  comments: new Set(),
});

export function toTrade(n: number, position: Position, { sl, tp }: Stops): Trade {
  const { entry, last, closed, comments } = position;
  const exitPrice = closed > 0 ? position.worth / closed : last.price;
  const exitComments = [...comments].join('+');
  const { hour, dow, date, month, hold_min } = timeFields(entry.time, last.time);
  return {
    n,
    entry_time: entry.time,
    exit_time: last.time,
    dir: entry.type,
    vol: entry.vol,
    entry_price: entry.price,
    exit_price: points(exitPrice),
    tp,
    sl,
    pnl: cents(position.profit + position.swap),
    balance: last.balance,
    comment: entry.comment || exitComments,
    swap: cents(position.swap),
    hour,
    dow,
    date,
    month,
    hold_min,
    move: priceMove(entry.type, entry.price, exitPrice),
    partials: position.exits,
    exit_comments: exitComments,
  };
}

/** Closes `take` lots, which get their share of what the deal brought. */
export function close(position: Position, deal: Deal, take: number): void {
  const share = take / deal.vol;
  position.profit += deal.profit * share;
  position.swap += deal.swap * share;
  position.worth += deal.price * take;
  position.closed += take;
  position.left -= take;
  position.last = deal;
  position.exits++;
  if (deal.comment) position.comments.add(deal.comment);
}
