import { barTrack } from '../../../../base/bars';
import { badge, card } from '../../../../base/components';
import { percentOf, signedMoney } from '../../../../base/format';
import { type Html, html } from '../../../../base/html';
import { countText } from '../../texts';
import type { Decisions, Gate } from '../decisions';
import { countBlocked, countCandidates } from './summary';

const NOTE =
  '"Next trade" is the first trade the same book opened on the same side after the block, within 60 minutes, with its result. It says what the book went on to do, not what the blocked entry would have done.';

const followText = ({ followN, followPnl }: Gate): string =>
  followN ? `next trade ${countText(followN)}×, ${signedMoney(followPnl)}` : 'no trade followed within 60 min';

export function gatesCard(log: Decisions): Html {
  const gates = [...log.gates].sort(([, a], [, b]) => b.n - a.n);
  const most = gates[0]?.[1].n ?? 0;
  const printGate = ([name, gate]: [string, Gate]): Html => {
    const { n, kind } = gate;
    const share = Math.round(percentOf(n, countCandidates(log)));
    return html`<li><p><b>${name}</b> ${kind.toLowerCase().replaceAll('_', ' ')}</p>
      ${barTrack(Math.max(2, percentOf(n, most)), kind === 'BRAKE' ? 'red' : 'blue', `${countText(n)} (${share}% of candidates)`)}
      <p>${followText(gate)}</p></li>`;
  };
  return card({
    title: '🚧 Blocked — by gate',
    actions: badge(countText(countBlocked(log))),
    body: gates.length
      ? html`<ul class="log-gates">${gates.map(printGate)}</ul><p class="log-note">${NOTE}</p>`
      : html`<p class="log-note">No candidate was blocked.</p>`,
  });
}
