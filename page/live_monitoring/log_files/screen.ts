import { notice } from '../../base/components';
import { byId, refill } from '../../base/dom';
import { html } from '../../base/html';
import { SA } from '../../report_analysis/state';
import { readTime } from '../vocabulary/parse_line';
import { logCards } from './day_logs/cards';
import type { LineFilter } from './day_logs/cards/lines';
import { decisionCards } from './decision_logs/cards';
import type { Logs } from './loading';

const FIRST_ROWS = 300;
const MORE_ROWS = 500;
const NOTHING = 'Nothing loaded yet.';

const view = { filter: 'all' as LineFilter, limit: FIRST_ROWS };
let drawnTrades: readonly unknown[] | undefined;

export const choose = (filter: LineFilter): void => void Object.assign(view, { filter, limit: FIRST_ROWS });

export function enlarge(): void {
  view.limit += MORE_ROWS;
}

/** A report that has come since may explain the stretches without a trade. */
export const isOutdated = (): boolean => drawnTrades !== SA.trades;

export function drawStatus(text: string): void {
  const status = byId('ilg-empty')!;
  status.textContent = text;
  status.hidden = !text;
  byId('ilg-clear')!.hidden = text === NOTHING;
}

const entryTimes = (): number[] | undefined =>
  SA.trades.length ? SA.trades.map(({ entry_time }) => readTime(entry_time)).filter((t) => t !== undefined) : undefined;

export function drawResults({ tally, decisions, files, faults }: Logs): void {
  drawnTrades = SA.trades;
  const isEmpty = !tally.total && !decisions.rows;
  drawStatus(isEmpty ? NOTHING : '');
  refill(
    'ilg-results',
    html`${!isEmpty && faults.map((fault) => notice(fault, 'amber'))}${tally.total > 0 && logCards(tally, { ...view, files, entries: entryTimes() })}${decisions.rows > 0 && decisionCards(decisions)}`,
  );
}
