/** Whether the trades that an engine was least sure of lost more than they won. */
import { sum } from '../../base/format';
import { editing } from '../optimiser/changes';
import type { PatchRecord } from '../optimiser/state';
import type { SourceView } from '../source/view';
import { type JudgedSignals, trustIn } from './signals';
import { money, proposal, rate } from './texts';

const INPUT = 'AI_ConfidenceThreshold';
const FEWEST_SIGNALS = 50;
const FEWEST_ON_A_SIDE = 30;
const LEAST_SPREAD = 0.1;
const LEAST_GAIN = 500;

interface Cut {
  threshold: number;
  below_n: number;
  below_pnl: number;
  below_wr: number;
  above_n: number;
  above_pnl: number;
  above_wr: number;
  improvement: number;
}

interface Sure {
  confidence: number;
  pnl: number;
}

/** Every threshold splits the sorted signals at one place, so running sums answer for all of them. */
export function findCut(signals: readonly Sure[], from: number): Cut | undefined {
  const sorted = signals.toSorted((a, b) => a.confidence - b.confidence);
  const lowest = sorted[0]!.confidence;
  const highest = sorted.at(-1)!.confidence;
  if (highest - lowest < LEAST_SPREAD) return undefined;
  const n = sorted.length;
  const total = sum(sorted.map(({ pnl }) => pnl));
  const wins = sorted.filter(({ pnl }) => pnl > 0).length;
  const below = { n: 0, pnl: 0, wins: 0 };
  let best: Cut | undefined;
  // In whole hundredths: steps of 0.01 would drift.
  const first = 100 * Math.max(from, lowest);
  for (let step = 0; first + step <= 100 * highest - 5 + 1e-6; step++) {
    const threshold = Math.round(first + step) / 100;
    for (; sorted[below.n]!.confidence < threshold; below.n++) {
      const { pnl } = sorted[below.n]!;
      below.pnl += pnl;
      if (pnl > 0) below.wins++;
    }
    const above = { n: n - below.n, pnl: total - below.pnl, wins: wins - below.wins };
    if (Math.min(below.n, above.n) < FEWEST_ON_A_SIDE || (total > 0 && above.pnl < total / 2)) continue;
    if (-below.pnl <= (best?.improvement ?? 0)) continue;
    best = {
      threshold,
      below_n: below.n,
      below_pnl: below.pnl,
      below_wr: below.wins / below.n,
      above_n: above.n,
      above_pnl: above.pnl,
      above_wr: above.wins / above.n,
      improvement: -below.pnl,
    };
  }
  return best;
}

/** Some engines write scores from 0 to 100, the input of others is a fraction. */
const isScore = (confidence: number): boolean => confidence > 1;

const VALUE = new RegExp(`\\b${INPUT}\\s*=\\s*([\\d.]+)`);

function findThreshold({ code }: SourceView) {
  const found = VALUE.exec(code);
  if (!found) return undefined;
  const end = found.index + found[0].length;
  return { value: Number(found[1]), place: { start: end - found[1]!.length, end } };
}

export function proposeThreshold({ taken }: JudgedSignals, source: SourceView): PatchRecord[] {
  const sure = taken.flatMap(({ signal, pnl }) =>
    signal.ai_confidence === undefined ? [] : [{ confidence: signal.ai_confidence, pnl }],
  );
  const current = findThreshold(source)?.value;
  if (sure.length < FEWEST_SIGNALS || current === undefined) return [];
  if (isScore(current) !== sure.some(({ confidence }) => isScore(confidence))) return [];
  const cut = findCut(sure, current);
  if (!cut || cut.improvement < LEAST_GAIN || cut.threshold <= current) return [];
  return [describe(cut, current, sure.length)];
}

function describe(cut: Cut, current: number, joined: number): PatchRecord {
  const [from, to] = [current.toFixed(2), cut.threshold.toFixed(2)];
  const [lost, earned] = [money(cut.below_pnl), money(cut.above_pnl)];
  const differs = Math.abs(cut.above_wr - cut.below_wr) > 0.2;
  return proposal({
    id: 'log_ai_confidence_threshold',
    patch_type: 'value_change',
    category: 'AI Engine',
    confidence: Math.min(95, Math.round(trustIn(cut.below_n, 30) + (differs ? 5 : 0))),
    estimated_delta: Math.round(cut.improvement),
    title: `Raise ${INPUT}: ${from} → ${to}  [log-derived]`,
    desc: `Backtest log analysis of ${joined} traded signals identifies confidence ${to} as the optimal cutoff. Below this band the EA bled ${lost}; above it, ${earned} was earned.`,
    evidence: {
      kind: 'confidence-threshold',
      summary: `Of ${joined} signals that traded, ${cut.below_n} had confidence below ${to} and produced ${lost} (win rate ${rate(cut.below_wr)}%). The remaining ${cut.above_n} produced ${earned} (win rate ${rate(cut.above_wr)}%). Filtering removes the underperforming band.`,
      stats: { ...cut },
    },
    oldCode: `${INPUT} = ${from};`,
    newCode: `${INPUT} = ${to};`,
    param: INPUT,
    ...editing((view) => {
      const place = findThreshold(view)?.place;
      return place ? view.replace(place, to) : 'no place';
    }),
  });
}
