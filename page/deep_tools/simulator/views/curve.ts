import type { ChartSettings } from '../../../base/charts/chart';
import { lineChart, type Point } from '../../../base/charts/line_chart';
import { money, wholeMoney } from '../../../base/format';

const MOST_POINTS = 80;

/** Leaves out balances evenly, but keeps the first and the last one: a chart needs no more than `MOST_POINTS`. */
function thinned(list: readonly number[]): number[] {
  if (list.length <= MOST_POINTS) return [...list];
  const last = MOST_POINTS - 1;
  return Array.from({ length: MOST_POINTS }, (_, at) => list[Math.round((at * (list.length - 1)) / last)]!);
}

/** The balance before the first trade and after each. */
function balances(results: readonly number[], deposit: number): number[] {
  let balance = deposit;
  return [deposit, ...results.map((result) => (balance += result))];
}

/** Both curves reach from start to end, however many trades were left out. */
const spread = (list: readonly number[]): Point[] =>
  list.map((y, at) => ({ x: list.length > 1 ? at / (list.length - 1) : 0, y }));

/** Labels the marks of the money axis: in thousands, unless balances lie so close that several marks would be equal. */
function tick(balances: readonly number[]): (value: number) => string {
  const range = Math.max(...balances) - Math.min(...balances);
  return range < 10_000 ? wholeMoney : (value) => money(value, (size) => `${Math.round(size / 1000)}K`);
}

/** Without `after`, the account would not have lived to see its trades. */
export function equityCurves(
  before: readonly number[],
  after: readonly number[] | undefined,
  deposit: number,
): ChartSettings {
  const original = thinned(balances(before, deposit));
  const simulated = after && thinned(balances(after, deposit));
  return ({ accent, grey }) =>
    lineChart({
      legend: true,
      lines: [
        { name: 'Original', points: spread(original), colour: grey, width: 1.2, tension: 0.3, dash: [4, 4] },
        ...(simulated
          ? [{ name: 'Simulated', points: spread(simulated), colour: accent, width: 2.2, tension: 0.3 }]
          : []),
      ],
      x: { min: 0, max: 1, places: [0, 1], tick: (at) => (at ? 'End' : 'Start') },
      y: { tick: tick([...original, ...(simulated ?? [])]) },
      single: true,
      tooltip: {
        callbacks: {
          title: () => '',
          label: ({ dataset, parsed }) => `${dataset.label}: ${wholeMoney(parsed.y ?? 0)}`,
        },
      },
    });
}
