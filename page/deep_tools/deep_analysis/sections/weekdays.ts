import { money, percentOf, signedMoney } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { tally, winPercent } from '../../../report_analysis/figures/tally';
import { isBuy } from '../../../report_analysis/trade';
import type { Trade } from '../../../report_analysis/types';
import { amount, largestNet, moneyTone, percent } from '../../format';
import { byTradedDay } from '../figures';
import { netBar, row, says } from './row';

function losingDays(days: ReturnType<typeof byTradedDay>): Html {
  const losing = days.filter(({ net }) => net < 0);
  if (!losing.length) return says('No weekday shows a net loss.', 'green');
  const names = losing.map(({ key, net }, at) => html`${at > 0 && ', '}<b>${key}</b> (${money(net)})`);
  return says(html`Weekdays with a net loss: ${names}.`, 'amber');
}

function side(name: string, trades: readonly Trade[]): Html {
  const group = tally(trades);
  const winners = group.n ? percent(percentOf(group.wins, group.n)) : '—';
  return says(html`${name} ${amount(group.net)}<br>${group.n} trades · ${winners} winners`, moneyTone(group.net));
}

export function weekdaysSection(trades: readonly Trade[]): Html {
  const days = byTradedDay(trades);
  const largest = largestNet(days);
  return row(
    'Weekdays and Direction',
    html`${losingDays(days)}
      ${side('Buy trades', trades.filter(isBuy))}
      ${side(
        'Sell trades',
        trades.filter((trade) => !isBuy(trade)),
      )}`,
    html`<h3>Net by weekday of entry</h3>
      <ul>${days.map(
        (day) =>
          html`<li class="line days"><span>${day.key} · ${day.n} trades · ${winPercent(day)}% WR</span>${netBar(day.net, largest)}<b class="tone-${moneyTone(day.net) ?? 'grey'}">${signedMoney(day.net)}</b></li>`,
      )}</ul>`,
  );
}
