/** A backtest's headline figures, with all that qualifies them. */
import { notice, type Tone } from '../../base/components';
import { type Html, html, type Value } from '../../base/html';
import type { BacktestResult, EngineMeta } from '../run_types';
import { exact, netText } from './figures';

const count = (bars = 0): string => bars.toLocaleString('en-US');

function netTone({ trades, net_profit, net_profit_is_bound }: BacktestResult): Tone | undefined {
  if (!trades) return undefined;
  if (net_profit < 0) return 'red';
  return net_profit_is_bound ? 'amber' : 'green';
}

const line = (name: Value, value: Value, tone?: Tone): Html =>
  html`<span${tone && html` class="tone-${tone}"`}><span>${name}</span> <b>${value}</b></span> `;

const headline = (engine: string, result: BacktestResult): Html => html`<p class="lab-figures">
  ${line(html`<b>${engine}</b> — Trades:`, result.trades)}
  ${line('Net:', netText(result), netTone(result))}
  ${line('PF:', exact(result.profit_factor))}
  ${line('Win rate:', `${exact(result.win_rate, 1)}%`)}
  ${line('Max DD:', `${exact(result.max_drawdown_pct)}%`)}
</p>`;

/** How much of the run followed the price inside its bars. */
function intrabarNote(result: BacktestResult): Html | false {
  const { intrabar, labtick, ticked_bars, legged_bars, fallback_bars, by_book } = result;
  if (!intrabar || intrabar === 'off') return false;
  const followed = intrabar === 'legs' || intrabar === 'ticks';
  const remote = labtick && ` (VPS tick engine · TAU ${labtick.tau} pts · stop fill at tick · ${labtick.run_s} s)`;
  const barModel = !followed && ' (the loaded file carries no tick enrichment — this run IS the bar model)';
  const together = by_book && ' (all books together: each counts every bar)';
  const text = html`Intrabar: <b>${intrabar}</b>${remote} — ${count(ticked_bars || legged_bars)} bars on the tick path, ${count(fallback_bars)} bar-model fallback${barModel}${together}.`;
  return followed ? html`<p class="hint">${text}</p>` : notice(text, 'red');
}

/** Nothing for a run whose stops never moved: there is no exit to compare. */
function resolutionNote({ resolution, net_profit_is_bound: bound }: BacktestResult): Html | undefined {
  if (!resolution || resolution.exit_dist_p10_pts === null) return undefined;
  const { exit_dist_p10_pts: exits, tape_res_pts: tape, ratio, required_ratio: required } = resolution;
  const compared = html`tightest exits (p10) <b>${exits}</b> pts vs tape resolution <b>${tape ?? '—'}</b> pts${
    ratio !== null && html` = <b>${ratio}×</b> (need ${required}×)`
  }`;
  if (!bound) return html`<p class="hint">Resolution OK — ${compared}.</p>`;
  return notice(
    html`<strong>⚠ Net is an UPPER BOUND, not a forecast —</strong> ${compared}. The tape cannot see the retrace that stops these winners out, so the figure can only be overstated.`,
    'red',
  );
}

/** What the engine could not take over from its inputs. */
export const importNotes = (notes: readonly string[]): Html | false =>
  notes.length > 0 &&
  notice(
    notes.map((note) => html`<p>${note}</p>`),
    'red',
  );

const opening = (text: string): string => text.split(' ', 3).join(' ');

/** The engine's own warnings, but for what the notes on its inputs tell already, in the same first words. */
export function engineWarnings(meta: EngineMeta | undefined, notes: readonly string[]): Html | false {
  const told = notes.map(opening);
  const others = (meta?.warning ?? '').split('  |  ').filter((text) => text && !told.includes(opening(text)));
  return (
    others.length > 0 &&
    notice(
      others.map((text) => html`<p><strong>⚠ ${text}</strong></p>`),
      'red',
    )
  );
}

export const backtestSummary = (engine: string, result: BacktestResult, notes: readonly string[]): Html => html`
  ${engineWarnings(result.engine_meta, notes)}
  ${headline(engine, result)}
  ${intrabarNote(result)}
  ${resolutionNote(result)}
  ${importNotes(notes)}`;

const ARBITER = 'a live MT5 tick run remains the arbiter for absolute numbers';

/** What the engine asks of its data, and what its figures were compared with. */
export function engineReport({ requires, certification }: Partial<EngineMeta> = {}): Html {
  // Some have none: their text says so, and names the arbiter itself.
  const standsAlone = certification?.includes('arbiter');
  return html`${requires && html`Data requirement: <b>${requires}</b>. `}${
    certification &&
    (standsAlone
      ? `${certification}.`
      : `Certified under ${certification} — compare settings with these figures; ${ARBITER}.`)
  }`;
}
