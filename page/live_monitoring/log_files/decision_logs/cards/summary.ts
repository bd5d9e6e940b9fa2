import { badge, card, facts } from '../../../../base/components';
import { sum } from '../../../../base/format';
import { type Html, html } from '../../../../base/html';
import { mostFrequent } from '../../counts';
import { countText, plural, spanText } from '../../texts';
import { ADDON_REASONS, BLOCKING } from '../contract';
import { countCycles } from '../dataset';
import type { Addons, Decisions } from '../decisions';

export const countCandidates = ({ rows, byDecision }: Decisions): number => rows - byDecision.NONE;
export const countBlocked = ({ byDecision }: Decisions): number => sum(BLOCKING.map((code) => byDecision[code]));

const names = (counts: ReadonlyMap<string, number>): string => [...counts.keys()].join(', ');

function addonText({ opened, minLot, refused, on, off }: Addons): string {
  const why = mostFrequent(refused).map(([reason, count]) => `${countText(count)} ${ADDON_REASONS[reason] ?? reason}`);
  return [
    `${countText(opened)} opened`,
    minLot ? ` (${countText(minLot)} at the minimum lot)` : '',
    `, ${countText(sum([...refused.values()]))} refused`,
    why.length ? ` (${why.join(', ')})` : '',
    on + off ? `; add-on safeguard: minimum lot switched on ${plural(on, 'time')}, off ${countText(off)}` : '',
  ].join('');
}

function outcomeText({ joins, byDecision }: Decisions): string {
  const { ticket, proxy, none } = joins;
  const matched = `${countText(ticket + proxy)} of ${countText(byDecision.OPENED)} opened signals matched to a trade (${countText(ticket)} by ticket, ${countText(proxy)} by time)`;
  return none ? `${matched}; ${countText(none)} unmatched — load the matching report or Lab run` : matched;
}

export function summaryCard(log: Decisions): Html {
  const { rows, books, byDecision, joins, addons, candidates, bad, badExamples } = log;
  const signals = countText(candidates.length);
  const list: [string, string][] = [
    ['Engine', `${names(log.engines)} on ${names(log.symbols)}`],
    ['Covers', spanText(log.from, log.to)],
    [
      'Evaluations',
      `${countText(rows)} rows over ${countText(countCycles(log))} heartbeats and ${plural(books.size, 'book')}`,
    ],
    [
      'Candidates',
      `${countText(countCandidates(log))} — ${countText(byDecision.OPENED)} opened, ${countText(countBlocked(log))} blocked, ${countText(byDecision.ERROR)} refused by the broker`,
    ],
    ...(addons.rows ? [['Add-ons', addonText(addons)] as [string, string]] : []),
    ['Outcomes', outcomeText(log)],
    [
      'Recommendations',
      candidates.length
        ? `Optimiser generators have data (${signals} signals, ${countText(joins.ticket + joins.proxy)} outcomes)`
        : 'waiting for candidate rows',
    ],
    ['Files', `${log.files.join(', ')}${bad ? ` — ${countText(bad)} rows not in the contract` : ''}`],
  ];
  return card({
    title: '🧭 Decision log — every evaluation, in order',
    class: 'log-loaded',
    actions: badge(plural(countCandidates(log), 'candidate')),
    body: html`${facts(list)}
      ${badExamples.length > 0 && html`<details class="log-note"><summary>Rows not in the contract</summary><pre class="code">${badExamples.join('\n')}</pre></details>`}`,
  });
}
