import { call } from '../../../../base/call';
import { button, type Cell, card, pills, table } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import type { Category } from '../../../vocabulary/meanings';
import { countText, minuteText } from '../../texts';
import { CATEGORIES } from '../categories';
import { type KeptLine, kindText, MAX_KEPT, type Tally } from '../tally';

/** `other` are the lines whose meaning is not known. */
export type LineFilter = 'all' | Category | 'other';

const FILTERS: [LineFilter, string][] = [
  ['all', 'All'],
  ...CATEGORIES.map(([category, , name]): [LineFilter, string] => [category, name]),
  ['other', 'Other'],
];

type Row = [line: KeptLine, meaning: Cell];

const isLarge = ({ kept }: Tally): boolean => kept.length >= MAX_KEPT;

function knownRows(tally: Tally, filter: LineFilter): Row[] {
  const lines = isLarge(tally) ? [...tally.examples.values()].flat() : tally.kept;
  return lines
    .filter(({ meaning }) => filter === 'all' || meaning!.cat === filter)
    .sort((a, b) => (a.t ?? 0) - (b.t ?? 0))
    .map((line) => [line, { text: kindText(line.meaning!.label, line.detail), tone: line.meaning!.bad && 'red' }]);
}

const otherRows = ({ groups }: Tally): Row[] =>
  [...groups.values()].sort((a, b) => b.count - a.count).map(({ count, first }) => [first, `× ${countText(count)}`]);

export function linesCard(tally: Tally, filter: LineFilter, limit: number): Html {
  const rows = filter === 'other' ? otherRows(tally) : knownRows(tally, filter);
  const shown = rows
    .slice(0, limit)
    .map(([{ t, tod, text }, meaning]) => [t === undefined ? tod : minuteText(t), meaning, text]);
  return card({
    title: '📜 The lines, translated',
    class: 'log-lines log-table',
    body: html`${pills(
      'Kind of lines',
      FILTERS.map(([name, label]) => ({ label, on: name === filter, action: call('ILG.show', name) })),
    )}
      ${shown.length ? table({ head: ['Time', 'Meaning', 'Line'], rows: shown }) : html`<p class="log-note">No lines in this group.</p>`}
      ${rows.length > limit && button(`Show more (${countText(rows.length - limit)} remaining)`, { action: call('ILG.showMore') })}
      ${filter !== 'other' && isLarge(tally) && html`<p class="log-note">Large log: up to 40 examples per meaning are shown; the counts above are complete.</p>`}`,
  });
}
