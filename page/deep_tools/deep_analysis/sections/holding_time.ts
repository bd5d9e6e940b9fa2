import { hourName, money, percentOf, signedMoney } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import type { Trade } from '../../../report_analysis/types';
import { largestNet, moneyTone, percent } from '../../format';
import { byHoldingTime, byNet, costliestHours, type Group, type HoldingTime } from '../figures';
import { netBar, row, says } from './row';

const line = (group: Group<HoldingTime>, largest: number): Html => {
  const tone = group.n ? (moneyTone(group.net) ?? 'grey') : 'grey';
  return html`<li class="line"><span>Win Rate ${group.key.short}</span><b class="tone-${tone}">${group.n ? percent(percentOf(group.wins, group.n)) : '—'}</b>${netBar(group.net, largest, `${group.n} trades`)}<b class="tone-${tone}">${signedMoney(group.net)}</b></li>`;
};

function costliest(trades: readonly Trade[], { key, n, net }: Group<HoldingTime>): Html {
  const hours = costliestHours(trades, key).map(
    (hour, at) => html`${at > 0 && ', '}<span class="nowrap"><b>${hourName(hour.key)}</b> (${money(hour.net)})</span>`,
  );
  return says(
    html`<b>The group that lost the most:</b> trades held ${key.label} (${money(net)} over ${n} trades). Its losses were largest in the hours ${hours}`,
    'red',
  );
}

const NONE_LOST = 'No holding-time group shows a net loss in this report.';

export function holdingTimeSection(trades: readonly Trade[]): Html {
  const groups = byHoldingTime(trades);
  const worst = groups.filter(({ net }) => net < 0).sort(byNet)[0];
  const largest = largestNet(groups);
  return row(
    'Profit by Holding Time',
    html`${worst ? costliest(trades, worst) : says(NONE_LOST, 'green')}
      <p class="hint"><b>How to read this:</b> how long a trade lasts is known only when it closes, so a holding-time rule cannot be applied at entry. Read a losing group as a pointer to the stop or the exit of those trades, not as trades that could have been filtered out.</p>`,
    html`<h3>Net by holding time</h3><ul>${groups.map((group) => line(group, largest))}</ul>`,
  );
}
