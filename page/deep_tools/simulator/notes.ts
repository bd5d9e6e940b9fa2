/** What the report says about a toggle: it stands below it. */
import { byId, fill } from '../../base/dom';
import { sum, wholeMoney } from '../../base/format';
import { html } from '../../base/html';
import { balanceShares, closingOrder, compounds, resultOf, startBalance } from '../../report_analysis/figures/series';
import { SEVERAL_SYMBOLS } from '../../report_analysis/report_cards';
import { SA } from '../../report_analysis/state';
import { testedInputs } from '../../report_analysis/tested_inputs';
import type { Settings } from '../../report_analysis/types';
import { pipOf } from '../report/price_units';
import { DAILY_LIMITS } from './shared_inputs';
import type { Toggles } from './types';

function note(id: string, text: ReturnType<typeof html> | undefined): void {
  byId(id)!.hidden = !text;
  fill(id, text ?? html``);
}

/** A test that sized its trades from the balance would have grown or shrunk otherwise. */
function lotNote({ lot }: Toggles) {
  if (!lot.on || lot.val === 1) return undefined;
  const { list } = closingOrder(SA.trades);
  const start = startBalance(list, SA.summary.deposit);
  const results = list.map(resultOf);
  const shares = compounds(list, start) && balanceShares(results, start);
  if (!shares) return undefined;
  const end = shares.reduce((balance, share) => Math.max(0, balance * (1 + share * lot.val)), start);
  return html`This backtest sized its trades from the balance. Replayed with compounding, a multiplier of ${lot.val} gives about <b>${wholeMoney(end - start)}</b>, not the ${wholeMoney(sum(results) * lot.val)} that straight scaling shows.`;
}

function ownDailyLimit(settings: Settings): number {
  const own = DAILY_LIMITS.map((name) => Number.parseFloat(String(settings[name] ?? ''))).find((limit) => limit > 0);
  const isOn = String(settings.EnableDailyLossLimit ?? settings.UseDailyLossLimit ?? 'true').toLowerCase() !== 'false';
  return (isOn && own) || 0;
}

function dailyNote({ daily }: Toggles) {
  const own = ownDailyLimit(testedInputs(SA.settings));
  if (!daily.on || !own) return undefined;
  return html`The backtest already ran with a daily loss limit of ${own.toLocaleString('en-US')}. This toggle adds a second limit on top of those trades; it does not show what a different limit would have done.`;
}

export function drawNotes(toggles: Toggles): void {
  note('sim-lot-note', lotNote(toggles));
  note('sim-daily-note', dailyNote(toggles));
}

/** What holds for the report, whatever the toggles say. */
export function drawReportNotes(): void {
  const text = SA.summary._severalSymbols
    ? html`${SEVERAL_SYMBOLS} This toggle changes nothing.`
    : html`1 pip = ${Number(pipOf(SA).toPrecision(6))} in price on ${SA.summary.symbol || 'this symbol'}, as Custom Build counts it.`;
  fill('sim-unit-note-tp', text);
  fill('sim-unit-note-sl', text);
}
