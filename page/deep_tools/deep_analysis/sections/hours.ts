import { fmtK, hourName, money, pad2, signedMoney, sum } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { tally, winPercent } from '../../../report_analysis/figures/tally';
import { byHour } from '../../../report_analysis/figures/times';
import { SESSION_CLOCK } from '../../../report_analysis/report_cards';
import type { Trade } from '../../../report_analysis/types';
import { largestNet, moneyTone } from '../../format';
import { bySession } from '../../report/sessions';
import { type Group, tradedHours } from '../figures';
import { row, says } from './row';

const LISTED = 6;

const hourList = (title: string, hours: readonly Group<number>[], none: string): Html => html`<div>
  <h3>${title}</h3>
  ${
    hours.length
      ? html`<ul>${hours.slice(0, LISTED).map((hour) => {
          const tone = moneyTone(hour.net);
          return html`<li><b class="tone-${tone}">${hourName(hour.key)}</b><span>${hour.n} trades</span><span>${winPercent(hour)}% WR</span><b class="tone-${tone}">${signedMoney(hour.net)}</b></li>`;
        })}</ul>`
      : html`<p class="hint">${none}</p>`
  }</div>`;

const CAUTION =
  'An hour that lost in one backtest often does not lose in the next, so test an hour on another period before blocking it.';

const none = (outcome: string): string => `No hour with at least 5 trades shows a net ${outcome}.`;

function losingHours(losing: readonly Group<number>[], traded: number): Html {
  if (!losing.length) return says(`${none('loss')} ${CAUTION}`, traded ? 'green' : 'grey');
  const together = money(sum(losing.map(({ net }) => net)));
  return says(
    html`<b>${losing.length} of the ${traded} hours with at least 5 trades ${losing.length === 1 ? 'shows' : 'show'} a net loss</b>, ${together} together: ${losing.map(({ key }) => hourName(key)).join(', ')}. ${CAUTION}`,
    'amber',
  );
}

function hourCell(hour: Group<number>, largest: number): Html {
  const { key, n, net } = hour;
  const strength = n ? 0.2 + (0.7 * Math.abs(net)) / largest : 0.06;
  const tone = n ? (net >= 0 ? 'green' : 'red') : 'grey';
  const tip = `${hourName(key)} — ${n} trades, ${winPercent(hour)}% WR, ${signedMoney(net)}`;
  return html`<li title="${tip}"><b class="tone-${tone}" style="--strength:${strength.toFixed(2)}">${n || ''}</b>${pad2(key)}</li>`;
}

const sessionTiles = (trades: readonly Trade[]): Html =>
  html`${bySession(trades).map(({ session, trades: own }) => {
    const group = tally(own);
    const tone = moneyTone(group.net) ?? 'grey';
    return html`<div class="tone-${session.tone}"><h4>${session.name}</h4><p>P&amp;L <b class="tone-${tone}">${money(group.net, fmtK)}</b></p><p>Trades ${group.n} · WR ${winPercent(group)}%</p></div>`;
  })}`;

export function hoursSection(trades: readonly Trade[]): Html {
  const hours = byHour(trades);
  const largest = largestNet(hours);
  const { traded, best, losing } = tradedHours(trades);
  return row(
    'Hours and Sessions',
    losingHours(losing, traded.length),
    html`<h3>24 hours, server time — trades per hour of entry, coloured by net (green profit, red loss)</h3>
      <ol class="day-grid">${hours.map((hour) => hourCell(hour, largest))}</ol>
      <div class="sessions-of-day">${sessionTiles(trades)}</div>
      <p class="hint">Sessions overlap: hours 07 and 08 count in both Tokyo and London, so the four sessions add up to more than the total. ${SESSION_CLOCK}</p>
      <div class="hour-lists">
        ${hourList('Hours with a net loss', losing, none('loss'))}
        ${hourList('Hours with the largest net profit', best, none('profit'))}
      </div>`,
  );
}
