import { DAY, parseDate } from '../../base/format';
import { isBuy } from '../../report_analysis/trade';
import type { Settings, Trade } from '../../report_analysis/types';

/** What shows that a report comes from an Expert Advisor of many parts, which no template could stand in for. */
export interface Shape {
  isComplex: boolean;
  isHedging: boolean;
  /** In words, as the page lists them. */
  signs: string[];
}

const MANY_PER_DAY = 15;

function tradesPerDay(trades: readonly Trade[]): number {
  if (!trades.length) return 0;
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const { entry_time } of trades) {
    const time = parseDate(entry_time)?.getTime();
    if (time === undefined) continue;
    first = Math.min(first, time);
    last = Math.max(last, time);
  }
  return trades.length / (last < first ? 30 : Math.max(1, (last - first) / DAY));
}

/** Whether both directions were opened within the same ten minutes by the clock, such as 14:20 to 14:29. */
function isHedging(trades: readonly Trade[]): boolean {
  const sides = new Map<string, boolean>();
  return trades.some((trade) => {
    const minutes = trade.entry_time.slice(0, 15);
    const side = isBuy(trade);
    const other = sides.get(minutes);
    if (other === undefined) sides.set(minutes, side);
    return other !== undefined && other !== side;
  });
}

export function shapeOf(trades: readonly Trade[], settings: Settings): Shape {
  const perDay = tradesPerDay(trades);
  const hedging = isHedging(trades);
  const signs = [
    hedging && 'buys and sells opened within ten minutes of each other',
    perDay > MANY_PER_DAY && `${Math.round(perDay)} trades/day`,
    Object.keys(settings).some((name) => /^(AI_|EnableAI)/.test(name)) && 'AI settings among the inputs',
    new Set(trades.map(({ vol }) => vol)).size > 2 && 'more than two lot sizes',
  ].filter((sign) => sign !== false);
  return { isComplex: signs.length > 0, isHedging: hedging, signs };
}
