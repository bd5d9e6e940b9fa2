import { barChart } from '../bar_chart';
import { type ChartSettings, faint } from '../charts';
import { histogram } from '../figures/histogram';

export type Spread = 'net' | 'drawdown';

/** `sorted` ascending; the bin of `marker` is the backtest's. */
export function histogramChart(sorted: ArrayLike<number>, axis: string, marker: number, kind: Spread): ChartSettings {
  const { bins, marked } = histogram(sorted, marker);
  return (colours) =>
    barChart({
      name: 'Count',
      labels: bins.map(({ label }) => label),
      values: bins.map(({ n }) => n),
      colours: bins.map(({ from }, at) => {
        if (at === marked) return colours.amber;
        if (kind === 'drawdown') return colours.grey;
        return from >= 0 ? colours.green : colours.red;
      }),
      xTitle: `${axis} — yellow = your backtest`,
      yTitle: 'Simulations',
      mostLabels: 10,
      tooltip: {
        title: ([{ dataIndex, label }]: { dataIndex: number; label: string }[] | any) =>
          `${axis}: ${label}${dataIndex === marked ? ' (your backtest is here)' : ''}`,
      },
    });
}

const line = (path: readonly number[]) => path.map((y, at) => ({ x: at + 1, y }));

export function pathsChart(paths: readonly number[][], backtest: readonly number[]): ChartSettings {
  const longest = Math.max(backtest.length, ...paths.map(({ length }) => length));
  const lines = paths.map(line);
  const own = line(backtest);
  return (colours) => ({
    type: 'line',
    data: {
      datasets: [
        { label: 'Backtest', data: own, borderColor: colours.amber, borderWidth: 2.5 },
        ...lines.map((data, at) => ({
          label: `Sim ${at + 1}`,
          data,
          borderColor: faint(colours.grey, 0.45),
          borderWidth: 1,
        })),
      ],
    },
    options: {
      animation: false,
      parsing: false,
      normalized: true,
      events: [],
      elements: { point: { radius: 0 } },
      plugins: {
        legend: { display: false },
        tooltip: { enabled: false },
        decimation: { enabled: true, algorithm: 'min-max' },
      },
      scales: {
        x: {
          type: 'linear',
          min: 1,
          max: longest,
          title: { display: true, text: 'Trade # — yellow = your backtest' },
          grid: { display: false },
        },
        y: { title: { display: true, text: 'Equity ($)' } },
      },
    },
  });
}
