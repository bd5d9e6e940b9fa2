/** How inputs say which side an Expert Advisor trades. */
import type { SourceView } from '../../mql_tools/source/reading/view';
import type { Toggles } from './types';

type Side = Toggles['dir']['val'];

/** Text inputs that name a side. Some authors use such an input as the heading of a group. */
export const SIDE_TEXTS = ['TradeDirection', 'Direction', 'TradingMode'] as const;

const WORDS: readonly [now: RegExp, Record<Side, string>][] = [
  [/^(?:buy|sell|both)$/i, { buy: 'buy', sell: 'sell' }],
  [/^(?:long|short)$/i, { buy: 'long', sell: 'short' }],
];

/** Whether a source has "long" beside an input, where "both" does not tell how it calls the sides. */
export const saysLong = ({ text }: SourceView, name: string): boolean =>
  new RegExp(`\\b${name}\\b.*\\blong\\b`, 'i').test(text);

/** The side to keep, written as the input writes its side now; nothing where it holds none. */
export function sideLike(now: string, side: Side, isLong: boolean): string | undefined {
  const like = isLong && /^both$/i.test(now) ? 'long' : now;
  const word = WORDS.find(([fits]) => fits.test(like))?.[1][side];
  if (!word || now === now.toLowerCase()) return word;
  return now === now.toUpperCase() ? word.toUpperCase() : word[0]!.toUpperCase() + word.slice(1);
}

/** The switches of both sides. The first one closes a side: without it the other says nothing. */
export const sideSwitches = (side: Side): { name: string; value: string }[] => [
  { name: side === 'buy' ? 'AllowSell' : 'AllowBuy', value: 'false' },
  { name: side === 'buy' ? 'AllowBuy' : 'AllowSell', value: 'true' },
];
