/** Price distances as an Expert Advisor counts them in its inputs for stops and targets. */
import { sum } from '../../base/format';
import { isBuy } from '../trade';
import type { Analysis, Trade } from '../types';

type Report = Pick<Analysis, 'trades' | 'settings' | 'summary'>;
type Level = 'sl' | 'tp';

/** Fewer trades agree by chance. */
const FEWEST = 3;
/** Spreads and slippage move a distance by about as much, for some of the trades by more. */
const NEAR = 0.15;
const MOST = 0.8;

const isNear = (a: number, b: number): boolean => Math.abs(a - b) <= NEAR * b;

/** From the entry to the level that came with its order, or else to where the level closed the trade. */
function distanceOf(trade: Trade, level: Level): number {
  if (trade[level] > 0) return Math.abs(trade[level] - trade.entry_price);
  const isClosedThere = trade.partials === 1 && new RegExp(`^\\[?${level}\\b`, 'i').test(trade.exit_comments);
  return isClosedThere ? Math.abs(trade.move) : 0;
}

/** What nearly all of them are; nothing where they differ. */
function common(distances: readonly number[]): number | undefined {
  const sorted = distances.toSorted((a, b) => a - b);
  const middle = sorted[Math.floor(sorted.length / 2)]!;
  const alike = sorted.filter((distance) => isNear(distance, middle)).length;
  return sorted.length >= FEWEST && alike >= MOST * sorted.length ? middle : undefined;
}

/** Of the price, for currencies and gold. A larger rest shows an input that counts percents of the price. */
const LARGEST_SPREAD = 0.0002;

/** Points and pips are powers of ten. Next to one, the rest is the spread. `share` is the distance's, of the price. */
function withoutSpread(step: number, share: number): number {
  const round = Number(`1e${Math.round(Math.log10(step))}`);
  const rest = Math.abs(step - round);
  return rest <= 0.25 * round && (rest / step) * share <= LARGEST_SPREAD ? round : step;
}

const SIDE = /^(?:Buy|Sell)/;
const OTHER = { Buy: 'Sell', Sell: 'Buy' };
const LEVEL = /TakeProfit|StopLoss|TP|SL/;
const OTHER_LEVEL: Record<string, string> = { TakeProfit: 'StopLoss', StopLoss: 'TakeProfit', TP: 'SL', SL: 'TP' };

/**
 * The price distance that "1" means in an input. The tested trades tell it, where their levels lie at nearly the same
 * multiple of the input. Names and decimals tell nothing: a `TakeProfit` of 25 may mean points, pips, or 25 times the
 * stop.
 */
function stepOf(report: Report, name: string): number | undefined {
  const { trades, settings, summary } = report;
  if (summary._severalSymbols) return undefined;
  const level = /TakeProfit|TP/.test(name) ? 'tp' : 'sl';
  const side = SIDE.exec(name)?.[0] as keyof typeof OTHER | undefined;
  const measure = (input: string, of: readonly Trade[]) => {
    const value = Number(settings[input]);
    if (!(value > 0)) return [];
    return of.flatMap((trade) => {
      const distance = distanceOf(trade, level);
      return distance > 0 ? { step: distance / value, share: distance / trade.entry_price } : [];
    });
  };
  const [buys, sells] = [trades.filter(isBuy), trades.filter((trade) => !isBuy(trade))];
  const own = measure(name, side ? { Buy: buys, Sell: sells }[side] : trades);
  // Nobody counts the two sides in different units: where one has few trades, the other helps out.
  const measured =
    own.length >= FEWEST || !side
      ? own
      : own.concat(measure(name.replace(side, OTHER[side]), side === 'Buy' ? sells : buys));
  const step = common(measured.map((one) => one.step));
  if (!step) {
    // Switched off, it counts as its side's other level does, unless the few trades of the other side deny that.
    const beside = name.replace(LEVEL, (word) => OTHER_LEVEL[word]!);
    const like = Number(settings[name]) === 0 && Number(settings[beside]) > 0 ? stepOf(report, beside) : undefined;
    return like && measured.every((one) => isNear(one.step, like)) ? like : undefined;
  }
  const stop = common(trades.map((trade) => distanceOf(trade, 'sl')));
  // Another stop would move this target.
  if (level === 'tp' && stop && isNear(step, stop)) return undefined;
  return withoutSpread(step, sum(measured.map(({ share }) => share)) / measured.length);
}

/** Without the traces of binary fractions, and of spreads. */
const rounded = (value: number): number => Number(value.toPrecision(4));

/** What the terminal lists without decimals takes none. */
const isWhole = ({ settings }: Report, name: string): boolean => /^\d+$/.test(String(settings[name]));

export type InputDistance = { value: number; unfit?: undefined } | { value?: undefined; unfit: string };

/** The value that means a distance, or why the input is left alone. */
export function asInput(report: Report, name: string, distance: number): InputDistance {
  const step = stepOf(report, name);
  if (!step) return { unfit: 'the tested trades do not tell in which unit it counts' };
  const exact = rounded(distance / step);
  const value = isWhole(report, name) ? Math.round(exact) : exact;
  const isClose = Math.abs(value - exact) <= 0.1 * exact;
  return isClose ? { value } : { unfit: 'it takes whole numbers, and none is near this distance' };
}

/** The distance that an input means with a value; nothing where its unit is not known. */
export function asDistance(report: Report, name: string, value: number): number | undefined {
  const step = stepOf(report, name);
  return step && value * step;
}
