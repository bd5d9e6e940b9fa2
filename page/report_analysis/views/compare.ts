import { byId } from '../../app_shell/dom';
import { type ChartSettings, clearChart, drawChart } from '../charts';
import { slotMetrics } from '../figures/slot_metrics';
import { fixed } from '../format';
import { type Lines, lineChart } from '../line_chart';
import { bestCards, comparisonTable, type Measured, noSlots, SLOT_COLORS, slotCards } from '../pages/compare';
import { fill } from '../utilities';

declare global {
  /** Draws the Multi-Backtest page: whenever it is entered and whenever the slots change. */
  var cmpRender: () => void;
  var cmpChooseFile: () => void;
  var _slotMetrics: typeof slotMetrics;
}

/** Backtests of different lengths span the same width: from their first trade, 0%, to their last, 100%. */
const overlay =
  (measured: readonly Measured[], key: 'equity' | 'drawdowns', width: number, y: Lines['y']): ChartSettings =>
  ({ text }) =>
    lineChart({
      lines: measured.map(({ at, metrics }) => {
        const values = metrics[key];
        const step = values.length > 1 ? 100 / (values.length - 1) : 0;
        const points = values.map((value, n) => ({ x: n * step, y: key === 'equity' ? value : -value }));
        // The slots' own colours are too pale for a thin line on white.
        const colour = `color-mix(in srgb, ${SLOT_COLORS[at]} 80%, ${text})`;
        return { name: `Slot ${at + 1}`, points, colour, width, tension: 0.15 };
      }),
      x: { title: '% of trade sequence', min: 0, max: 100, tick: (value) => `${value}%` },
      y,
      legend: true,
    });

function cmpRender(): void {
  const { SA } = window;
  fill('cmp-slots', SA.slots.length ? slotCards(SA) : noSlots);
  byId('cmp-results')?.toggleAttribute('hidden', SA.slots.length < 2);
  if (SA.slots.length < 2) return;
  const measured = SA.slots.flatMap((slot, at) => {
    const metrics = slotMetrics(slot);
    return metrics ? [{ slot, at, metrics }] : [];
  });
  fill('cmp-table', comparisonTable(measured));
  const draw = measured.length ? drawChart : (id: string) => clearChart(id, 'No trades to draw.');
  draw('cmp-equity-chart', overlay(measured, 'equity', 1.8, { title: 'Cumulative P&L ($)' }));
  const percent = { title: 'Drawdown %', tick: (value: number) => `${fixed(value, 0)}%` };
  draw('cmp-dd-chart', overlay(measured, 'drawdowns', 1.6, percent));
  fill('cmp-best', bestCards(measured));
}

export function startCompare(): void {
  const chooser = byId<HTMLInputElement>('cmp-add-input');
  Object.assign(window, { cmpRender, _slotMetrics: slotMetrics, cmpChooseFile: () => chooser?.click() });
  chooser?.addEventListener('change', () => {
    const file = chooser.files?.[0];
    chooser.value = '';
    void window.cmpAddSlotFromFile(file);
  });
}
