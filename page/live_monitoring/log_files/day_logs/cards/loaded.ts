import { badge, card, facts } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import { chartOf } from '../../../vocabulary/parse_line';
import { countText, plural, spanText } from '../../texts';
import { mainChart, type Tally } from '../tally';

function engineText(tally: Tally): string | undefined {
  const chart = chartOf(mainChart(tally) ?? '');
  return chart && `${chart.name} on ${chart.symbol} ${chart.timeframe}`;
}

const balanceText = ({ deposit, final }: Tally['run']): string | undefined =>
  final ? `${deposit ?? '?'} → ${final}` : deposit;

export function loadedCard(tally: Tally, files: readonly string[]): Html {
  const { run, from, to, total, unknown, kinds } = tally;
  const runs = (kinds.get('Engine attached')?.count ?? 0) + (kinds.get('Test started')?.count ?? 0);
  const rows: [string, string | undefined][] = [
    ['Engine', engineText(tally)],
    ['Test', run.test],
    ['Balance', balanceText(run)],
    ['Build', run.build],
    ['Magic', run.magic],
    ['Sizing', run.sizing],
    ['Covers', from <= to ? spanText(from, to) : undefined],
    ['Lines', `${countText(total)} read, ${countText(total - unknown)} recognised, ${countText(unknown)} other`],
    ['Files', files.join(', ')],
  ];
  return card({
    title: '📋 What was loaded',
    actions: badge(plural(runs, 'run')),
    class: 'log-loaded',
    body: html`${facts(rows.filter((row): row is [string, string] => Boolean(row[1])))}
      ${run.banner && html`<p class="code log-banner">${run.banner}</p>`}`,
  });
}
