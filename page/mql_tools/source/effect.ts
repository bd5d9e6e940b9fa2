import type { SourceView } from './view';

/** Why a new value of a declared input would change nothing; nothing where it counts. */
export function whyWithoutEffect(source: SourceView, name: string): string | undefined {
  const declared = source.inputs.filter((input) => input.name === name).length;
  if (declared && countUses(source, name) === declared && !hasOwnIncludes(source))
    return 'Nothing in this source reads it: a new value changes nothing.';
  if (name === 'LotSize' && isSizedByRisk(source))
    return 'Trades with a stop are sized by RiskPerTradePct: a new lot size does not change them.';
  return undefined;
}

const countUses = ({ code }: SourceView, name: string): number =>
  code.match(new RegExp(`\\b${name}\\b`, 'g'))?.length ?? 0;

/** What the author's other files read cannot be seen here. */
const hasOwnIncludes = ({ code }: SourceView): boolean => /^[ \t]*#include\s*"/m.test(code);

const isSizedByRisk = (source: SourceView): boolean =>
  source.body('RiskSizedLot') !== undefined && Number(source.input('RiskPerTradePct')?.value) > 0;
