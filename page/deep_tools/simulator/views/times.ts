/** When the trades that are left in made their money. */
import { barTrack } from '../../../base/bars';
import { figure, figures } from '../../../base/components';
import { WEEK, wholeMoney } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { signTone } from '../../../base/tones';
import { merged, type Tally, tallyBy, winPercent } from '../../../report_analysis/figures/tally';
import { HOURS } from '../../../report_analysis/figures/times';
import { SESSION_CLOCK } from '../../../report_analysis/report_cards';
import { largestNet } from '../../format';
import { SESSIONS } from '../../report/sessions';
import type { ReplayedTrade, ReplayStats, Toggles } from '../types';

type Left = readonly ReplayedTrade[];
type HourTally = Tally & { key: number };

const simulated = ({ _adjPnl }: ReplayedTrade): number => _adjPnl;

export const leftByHour = (left: Left): HourTally[] => tallyBy(left, HOURS, ({ hour }) => hour, simulated);

const MARKS: Record<number, string> = { 0: '00:00', 6: '06:00', 12: '12:00', 18: '18:00', 23: '23:00' };

export function heatmap(hours: readonly HourTally[], { hours: blocked }: Toggles): Html {
  const most = largestNet(hours);
  const cells = hours.map(({ key, n, net }) => {
    const isBlocked = blocked.on && blocked.val.includes(key);
    const tone = isBlocked || !n ? 'grey' : signTone(net);
    const strength = isBlocked ? 0.6 : n ? 0.15 + (0.7 * Math.abs(net)) / most : 0.06;
    const tip = `${key}:00 | ${n} trades | PnL: ${wholeMoney(net)}${isBlocked ? ' [BLOCKED]' : ''}`;
    return html`<li title="${tip}"><b class="tone-${tone}${isBlocked && ' blocked'}" style="--strength:${strength.toFixed(2)}"></b>${MARKS[key]}</li>`;
  });
  return html`<ol class="day-grid">${cells}</ol>`;
}

export function sessions(hours: readonly HourTally[]): Html {
  const groups = SESSIONS.map(({ name, from, to }) => ({
    name,
    ...merged(hours.filter(({ key }) => key >= from && key <= to)),
  }));
  const most = largestNet(groups);
  return html`<ul>${groups.map((group) => {
    const { name, n, net } = group;
    const tone = signTone(net);
    const share = Math.round((100 * Math.abs(net)) / most);
    return html`<li class="line sim"><span>${name}</span>${barTrack(share, tone, '')}<b class="tone-${tone}">${wholeMoney(net)}</b><span>${n} tr</span><span>${winPercent(group)}% WR</span></li>`;
  })}</ul><p class="hint">${SESSION_CLOCK}</p>`;
}

export const weekdays = (left: Left, { dow }: Toggles): Html =>
  html`<ul class="week">${tallyBy<string, ReplayedTrade>(left, WEEK, (trade) => trade.dow, simulated).map(
    ({ key, n, net }) => {
      const isBlocked = dow.on && dow.val.includes(key);
      const tone = isBlocked ? 'grey' : signTone(net);
      return html`<li${isBlocked && html` class="blocked"`}>${key}<b class="tone-${tone}">${wholeMoney(net)}</b><small>${n} trades</small>${isBlocked && html`<small class="tone-red">BLOCKED</small>`}</li>`;
    },
  )}</ul>`;

export const tradeSummary = ({ n, wins, losses, profit }: ReplayStats, all: number): Html =>
  html`${figures(
    figure({ label: 'Included Trades', value: n }),
    figure({ label: 'Winners', value: wins }),
    figure({ label: 'Losers', value: losses }),
    figure({ label: 'Net P&L', value: wholeMoney(profit), tone: signTone(profit) }),
  )}<p class="hint">${all - n} trades excluded by active filters.</p>`;
