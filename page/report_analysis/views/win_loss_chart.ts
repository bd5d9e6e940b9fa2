import { type Bars, barChart, binRange } from '../../base/charts/bar_chart';
import type { ChartSettings } from '../../base/charts/chart';
import type { WinLossBin } from '../figures/histogram';

/** Losses below, wins on top of them, for each bin. */
export const winLossChart =
  (bins: readonly WinLossBin[], more: Omit<Bars, 'name' | 'values' | 'colours' | 'onTop'>): ChartSettings =>
  ({ green, red }) =>
    barChart({
      name: 'Losses',
      values: bins.map(({ losses }) => losses),
      colours: red,
      onTop: { name: 'Wins', values: bins.map(({ wins }) => wins), colours: green },
      tooltip: { title: ([item]) => binRange(more.labels, item!.dataIndex) },
      ...more,
    });
