/** The Overview's charts, from the trades. */
import { type ChartSettings, faint } from '../../base/charts/chart';
import { lineChart, type Point } from '../../base/charts/line_chart';
import { fixed, money, wholeMoney } from '../../base/format';
import type { AdvancedMetrics } from '../figures/advanced';
import { BINS, winLossBins } from '../figures/histogram';
import type { Trade } from '../types';
import { winLossChart } from './win_loss_chart';

const numbered = (values: readonly number[]): Point[] => values.map((y, at) => ({ x: at + 1, y }));
/** An axis over the numbers of all trades. */
const allTrades = (trades: number) => ({ min: 1, max: trades });
/** An axis over all trades for charts that stand below each other: equal labels take equal room. */
const tradeAxis = (trades: number) => ({ ...allTrades(trades), mostTicks: 10, tick: (n: number) => `Trade ${n}` });
const percent = (value: number) => `${fixed(value, 0)}%`;

/** A long test is thinned to this many points of the balance, or up to twice as many. */
const BALANCE_POINTS = 600;

/**
 * The width of the left axis of the balance and of the drawdown below it: each trade stands at the same place in both.
 */
const axisWidth = (trades: readonly Trade[], { maxDDPct }: AdvancedMetrics): number => {
  const highest = trades.reduce((most, { balance }) => Math.max(most, balance), 0);
  return 16 + 6.2 * Math.max(wholeMoney(1.2 * highest).length, percent(-1.2 * maxDDPct).length);
};

/** `onZoom` is called when the user zooms or moves the chart, which then shows another part of the trades. */
export function balanceChart(trades: readonly Trade[], metrics: AdvancedMetrics, onZoom: () => void): ChartSettings {
  const step = Math.max(1, Math.floor(trades.length / BALANCE_POINTS));
  const all = trades.map((trade, at) => ({ x: trade.n || at + 1, y: trade.balance, trade }));
  const points = all.filter((_, at) => at % step === 0);
  // The end is always shown: the last trades can be a whole grid that was closed with its losses when the test ended.
  points.splice(-1, 1, ...all.slice(-1));
  const cents = { minimumFractionDigits: 2, maximumFractionDigits: 2 };
  const tradeAt = ({ raw }: { raw: unknown }) => (raw as (typeof points)[number]).trade;
  return ({ accent }) =>
    lineChart({
      lines: [{ name: 'Account Balance', points, colour: accent, width: 1.8, tension: 0.25, fill: true }],
      x: tradeAxis(trades.length),
      y: { tick: wholeMoney, width: axisWidth(trades, metrics) },
      tooltip: {
        displayColors: false,
        callbacks: {
          title: ([item]) => `Trade #${tradeAt(item!).n.toLocaleString()}`,
          label(item) {
            const { exit_time, entry_time, balance } = tradeAt(item);
            const time = exit_time || entry_time;
            return [
              ...(time ? [time] : []),
              `Balance: ${money(balance, (size) => size.toLocaleString(undefined, cents))}`,
            ];
          },
        },
      },
      plugins: {
        zoom: {
          zoom: {
            wheel: { enabled: true, speed: 0.05 },
            pinch: { enabled: true },
            mode: 'x',
            // Until the chart is zoomed, the wheel scrolls the page.
            onZoomStart: ({ chart, event }) => event.type !== 'wheel' || chart.isZoomedOrPanned(),
            onZoom,
          },
          pan: { enabled: true, mode: 'x', onPan: onZoom },
          limits: { x: { min: 'original', max: 'original' } },
        },
      },
    });
}

/**
 * The axis of a drawdown ends at -100% at the latest. The first trades have made hardly any profit yet, so that a small
 * loss is many times as much, such as -800%. On that scale, all later drawdowns would be one flat line. Only a test that
 * loses in the end has its `last` drawdown beyond -100%: the axis reaches to that, or the whole curve would lie below it.
 */
export const drawdownAxis = (last: number) => ({ max: 0, lowest: -Math.max(100, last), tick: percent });

export function underwaterChart(trades: readonly Trade[], metrics: AdvancedMetrics): ChartSettings {
  const points = numbered(metrics.ddSeries.map((share) => 0 - share));
  return ({ red }) =>
    lineChart({
      lines: [{ name: 'Drawdown %', points, colour: red, width: 1.4, tension: 0.15, fill: true }],
      x: tradeAxis(trades.length),
      y: { ...drawdownAxis(metrics.ddSeries.at(-1)!), mostTicks: 5, width: axisWidth(trades, metrics) },
    });
}

export function returnChart(trades: readonly Trade[]): ChartSettings {
  const results = trades.map(({ pnl }) => pnl);
  const [low, high] = [results.reduce((a, b) => Math.min(a, b)), results.reduce((a, b) => Math.max(a, b))];
  const width = (high - low) / BINS || 1;
  const bins = winLossBins(trades, ({ pnl }) => pnl, { low, width, bins: BINS });
  return winLossChart(bins, {
    labels: bins.map(({ from }) => fixed(from, width < 1 ? 1 : 0)),
    xTitle: 'P&L bucket ($)',
    yTitle: 'Trades',
    mostLabels: 10,
  });
}

const R_BINS = 21;
const R_LIMIT = 5;

/** Results beyond five units of risk fall into the outer bins. */
export function rMultipleChart(trades: readonly Trade[], { rMultiples }: AdvancedMetrics): ChartSettings {
  const range = { low: -R_LIMIT, width: (2 * R_LIMIT) / R_BINS, bins: R_BINS };
  const bins = winLossBins(trades, (_, at) => rMultiples[at]!, range);
  return winLossChart(bins, {
    labels: bins.map(({ from }) => `${from.toFixed(1)}R`),
    xTitle: 'R-multiple',
    yTitle: 'Trades',
    mostLabels: 11,
  });
}

export const FEWEST_FOR_SHARPE = 20;

function rollingSharpe(results: readonly number[]): { window: number; points: Point[] } {
  const window = Math.max(10, Math.min(50, Math.floor(results.length / 4)));
  const points: Point[] = [];
  for (let x = window; x <= results.length; x++) {
    let [total, squares] = [0, 0];
    for (let at = x - window; at < x; at++) total += results[at]!;
    const mean = total / window;
    for (let at = x - window; at < x; at++) squares += (results[at]! - mean) ** 2;
    const deviation = Math.sqrt(squares / window);
    points.push({ x, y: deviation ? mean / deviation : 0 });
  }
  return { window, points };
}

export function sharpeChart(trades: readonly Trade[]): ChartSettings {
  const { window, points } = rollingSharpe(trades.map(({ pnl }) => pnl));
  return ({ violet }) =>
    lineChart({
      lines: [{ name: `Sharpe (${window}-trade)`, points, colour: violet, tension: 0.2, fill: true }],
      x: { ...allTrades(trades.length), title: `Trade # — each point: the last ${window} trades`, mostTicks: 8 },
    });
}

/**
 * Keeps one of several trades whose points would cover each other: a long test has ten times as many as can be seen.
 * The points are sorted by `x`, since the chart takes the ends of its axis from the first and the last.
 */
function visiblePoints(points: readonly Point[]): Point[] {
  const highest = points.reduce((most, { y }) => Math.max(most, Math.abs(y)), 0) || 1;
  const places = new Map(
    points.map((point) => [`${Math.round(40 * Math.log(point.x))} ${Math.floor((100 * point.y) / highest)}`, point]),
  );
  return [...places.values()].sort((a, b) => a.x - b.x);
}

export function holdChart(trades: readonly Trade[]): ChartSettings {
  // A logarithmic axis has no place for 0: such trades stand at half a minute.
  const points = visiblePoints(trades.map(({ hold_min, pnl }) => ({ x: hold_min || 0.5, y: pnl })));
  const series = (label: string, data: Point[], colour: string) => ({
    label,
    data,
    backgroundColor: faint(colour, 0.6),
    borderWidth: 0,
    pointRadius: 2.5,
  });
  return ({ green, red }) => ({
    type: 'scatter',
    data: {
      datasets: [
        series(
          'Wins',
          points.filter(({ y }) => y >= 0),
          green,
        ),
        series(
          'Losses',
          points.filter(({ y }) => y < 0),
          red,
        ),
      ],
    },
    options: {
      animation: false,
      parsing: false,
      normalized: true,
      scales: {
        x: {
          type: 'logarithmic',
          title: { display: true, text: 'Hold time (min, log)' },
          ticks: { maxTicksLimit: 8, format: { minimumFractionDigits: 0 } },
        },
        y: { title: { display: true, text: 'P&L ($)' } },
      },
      plugins: { legend: { labels: { usePointStyle: true, pointStyle: 'circle', boxHeight: 5 } } },
    },
  });
}
