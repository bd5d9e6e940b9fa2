import { isULVRGeneratedCode } from './own_source';
import type { SourceView } from './view';

/**
 * The inputs to which a new value changes nothing, or less than their name says, each with the reason. Only sources of
 * this application can tell: others may read their inputs in files that they include.
 */
export function idleInputs(source: SourceView): ReadonlyMap<string, string> {
  const idle = new Map<string, string>();
  if (!isULVRGeneratedCode(source.text)) return idle;
  const mentions = new Map<string, number>();
  for (const [word] of source.code.matchAll(/\w+/g)) mentions.set(word, (mentions.get(word) ?? 0) + 1);
  for (const { name } of source.inputs)
    if (mentions.get(name) === 1) idle.set(name, 'Not in use: no code reads this input.');

  const risk = Number(source.input('RiskPerTradePct')?.value);
  const hasStop = !idle.has('BuyStopLoss') || !idle.has('SellStopLoss');
  if (risk > 0 && (hasStop || source.input('RiskBasis')?.value === '"atr"'))
    idle.set('LotSize', `Trades with a stop are sized by RiskPerTradePct, ${risk}% of the equity.`);
  return idle;
}
