import { parseDate } from '../../base/format';
import { isPairPrice } from '../trade';
import type { Trade } from '../types';

/** One row of the report's Deals table. */
export interface Deal {
  time: string;
  type: string;
  dir: 'in' | 'out';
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

interface Position {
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

/** Volumes are sums of steps such as 0.1: what is left below this is nothing. */
const TOLERANCE = 0.000001;

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

export const cents = (amount: number): number => Math.round(amount * 100) / 100;
const points = (price: number): number => Math.round(price * 100000) / 100000;

/** The price distance won or lost. */
function priceMove(dir: string, entry: number, exit: number): number {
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
    dow: entry ? WEEKDAYS[entry.getUTCDay()]! : '',
    date: entryTime.slice(0, 10),
    month: entryTime.slice(0, 7),
    hold_min: entry && exit ? Math.round((exit.getTime() - entry.getTime()) / 60_000) : 0,
  };
}

function toTrade(n: number, position: Position, { sl, tp }: Stops): Trade {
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

function close(position: Position, deal: Deal, take: number): void {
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

/**
 * Rebuilds the positions from the deals: an exit closes the oldest open positions of its symbol and of the opposite
 * type, since a buy is closed by a sell deal. `unmatched` counts the exits that found too little to close.
 */
export function pairDeals(
  deals: readonly Deal[],
  stops = new Map<string, Stops>(),
): { trades: Trade[]; unmatched: number } {
  const queues = new Map<string, { open: Position[]; head: number }>();
  const queueOf = (symbol: string, type: string) => {
    const name = `${type} ${symbol}`;
    const queue = queues.get(name) ?? { open: [], head: 0 };
    queues.set(name, queue);
    return queue;
  };
  const trades: Trade[] = [];
  let unmatched = 0;
  for (const deal of deals) {
    if (deal.dir === 'in') {
      const start = { left: deal.vol, profit: 0, swap: 0, closed: 0, worth: 0, exits: 0, comments: new Set<string>() };
      queueOf(deal.sym, deal.type).open.push({ entry: deal, last: deal, ...start });
      continue;
    }
    const queue = queueOf(deal.sym, deal.type === 'buy' ? 'sell' : 'buy');
    let toClose = deal.vol;
    while (toClose > TOLERANCE && queue.head < queue.open.length) {
      const position = queue.open[queue.head]!;
      const take = Math.min(position.left, toClose);
      close(position, deal, take);
      toClose -= take;
      if (position.left > TOLERANCE) continue;
      trades.push(toTrade(trades.length + 1, position, stops.get(position.entry.order) ?? { sl: 0, tp: 0 }));
      queue.head++;
    }
    if (toClose > TOLERANCE) unmatched++;
  }
  return { trades, unmatched };
}
