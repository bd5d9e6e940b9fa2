import { options } from '../../base/components';
import { all, byId, clearPlaces, fill } from '../../base/dom';
import { utcHour } from '../../base/format';
import { type Html, html } from '../../base/html';
import { publish } from '../../base/publish';
import { saveFile } from '../../base/save_file';
import { filterTrades, tradesCsv } from '../figures/trade_log';
import { ALL_HOURS, countLine, pageBar, tradeTable } from '../pages/trade_log';
import { followAnalysis } from '../state';
import type { Trade } from '../types';

declare global {
  interface PageNames {
    buildTradeFilters: () => void;
    renderTradeLog: () => void;
    renderTradeLogPage: () => void;
    showTradePage: (index: number) => void;
    getFilteredTrades: () => Trade[];
    exportCSV: () => void;
  }
}

const FILTERS = { type: 'trade-filter-type', hour: 'trade-filter-hour', dow: 'trade-filter-dow' } as const;
const chosen = (filter: keyof typeof FILTERS): string => byId<HTMLSelectElement>(FILTERS[filter])?.value ?? '';

/** The bar is drawn anew with each page: who steps through it by keyboard stays on the same button. */
function drawPageBar(markup: Html): void {
  const focused = document.activeElement?.closest('#trade-pages button');
  fill('trade-pages', markup);
  if (!focused) return;
  const buttons = all<HTMLButtonElement>('#trade-pages button:enabled');
  const same = buttons.find(({ ariaLabel }) => ariaLabel && ariaLabel === focused.ariaLabel);
  (same ?? buttons.find(({ ariaCurrent }) => ariaCurrent))?.focus();
}

const BUILDERS = {
  /** The hour that was chosen stays so while the new trades have it. */
  buildTradeFilters(): void {
    const hours = [...new Set(window.SA.trades.map(({ hour }) => hour))].sort((a, b) => a - b);
    const list = [ALL_HOURS, ...hours.map((hour) => [String(hour), utcHour(hour)] as const)];
    fill(FILTERS.hour, options(list, chosen('hour')));
  },
  getFilteredTrades: () =>
    filterTrades(window.SA.trades, { type: chosen('type'), hour: chosen('hour'), dow: chosen('dow') }),
  renderTradeLog(): void {
    window.showTradePage(0);
  },
  showTradePage(index: number): void {
    window.SA.page = index;
    window.renderTradeLogPage();
  },
  renderTradeLogPage(): void {
    const { perPage, page } = window.SA;
    const trades = window.getFilteredTrades();
    const pages = Math.ceil(trades.length / perPage);
    const current = Math.min(page, Math.max(0, pages - 1));
    fill('trade-count', html`${countLine(trades)}`);
    fill('trade-tbody', tradeTable(trades.slice(current * perPage, (current + 1) * perPage)));
    drawPageBar(pageBar(trades.length, pages, current));
  },
  exportCSV: () =>
    saveFile('trades_export.csv', new Blob([tradesCsv(window.getFilteredTrades())], { type: 'text/csv' })),
};

function clear(): void {
  clearPlaces('trade-count', 'trade-tbody', 'trade-pages');
  window.buildTradeFilters();
}

export function startTradeLog(): void {
  publish(BUILDERS);
  for (const id of Object.values(FILTERS)) byId(id)?.addEventListener('change', () => window.renderTradeLog());
  const draw = () => {
    window.buildTradeFilters();
    window.renderTradeLog();
  };
  followAnalysis('trade log', { draw, clear });
}
