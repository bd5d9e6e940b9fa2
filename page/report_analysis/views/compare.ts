import { type ChartSettings, clearChart, drawChart } from '../../base/charts/chart';
import { type Lines, lineChart } from '../../base/charts/line_chart';
import { byId, fill } from '../../base/dom';
import { fixed } from '../../base/format';
import { publish } from '../../base/publish';
import { type SlotMetrics, slotMetrics } from '../figures/slot_metrics';
import { bestCards, comparisonTable, type Measured, noSlots, SLOT_COLORS, slotCards } from '../pages/compare';
import { followAnalysis } from '../state';
import type { Slot } from '../types';

declare global {
  interface PageNames {
    /** Draws the Multi-Backtest page: whenever it is entered and whenever the slots change. */
    cmpRender: () => void;
    cmpRenderKPITable: () => void;
    cmpRenderEquityOverlay: () => void;
    cmpRenderDDOverlay: () => void;
    cmpRenderBestWorst: () => void;
    cmpChooseFile: () => void;
    _slotMetrics: typeof slotMetrics;
  }
}

/** Backtests of different lengths span the same width: from their first trade, 0%, to their last, 100%. */
const overlay =
  (slots: readonly Measured[], key: 'equity' | 'drawdowns', width: number, y: Lines['y']): ChartSettings =>
  ({ text }) =>
    lineChart({
      lines: slots.map(({ at, metrics }) => {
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

/** A slot never changes once it is kept, and each part of the page asks for the same figures. */
const known = new WeakMap<Slot, SlotMetrics | null>();

function metricsOf(slot: Slot): SlotMetrics | null {
  if (!known.has(slot)) known.set(slot, slotMetrics(slot));
  return known.get(slot) ?? null;
}

const measured = (): Measured[] =>
  window.SA.slots.flatMap((slot, at) => {
    const metrics = metricsOf(slot);
    return metrics ? [{ slot, at, metrics }] : [];
  });

function drawOverlay(id: string, key: 'equity' | 'drawdowns', width: number, y: Lines['y']): void {
  const slots = measured();
  if (slots.length) drawChart(id, overlay(slots, key, width, y));
  else clearChart(id, 'No trades to draw.');
}

const percent = (value: number): string => `${fixed(value, 0)}%`;

const BUILDERS = {
  cmpRender(): void {
    const { SA } = window;
    fill('cmp-slots', SA.slots.length ? slotCards(SA) : noSlots);
    byId('cmp-results')?.toggleAttribute('hidden', SA.slots.length < 2);
    if (SA.slots.length < 2) return;
    window.cmpRenderKPITable();
    window.cmpRenderEquityOverlay();
    window.cmpRenderDDOverlay();
    window.cmpRenderBestWorst();
  },
  cmpRenderKPITable: () => fill('cmp-table', comparisonTable(measured())),
  cmpRenderEquityOverlay: () => drawOverlay('cmp-equity-chart', 'equity', 1.8, { title: 'Cumulative P&L ($)' }),
  cmpRenderDDOverlay: () => drawOverlay('cmp-dd-chart', 'drawdowns', 1.6, { title: 'Drawdown %', tick: percent }),
  cmpRenderBestWorst: () => fill('cmp-best', bestCards(measured())),
};

export function startCompare(): void {
  const chooser = byId<HTMLInputElement>('cmp-add-input');
  publish({ ...BUILDERS, _slotMetrics: slotMetrics, cmpChooseFile: () => chooser?.click() });
  window.showPage.after('comparison', (id) => {
    if (id === 'anl-page-compare') window.cmpRender();
  });
  // The Analyser can be reset while the slots are in view; then none of them is active.
  followAnalysis('comparison', { clear: () => window.cmpRender() });
  chooser?.addEventListener('change', () => {
    const file = chooser.files?.[0];
    chooser.value = '';
    void window.cmpAddSlotFromFile(file);
  });
}
