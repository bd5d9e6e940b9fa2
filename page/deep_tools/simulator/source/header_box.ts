import { minuteStamp, wholeMoney } from '../../../base/format';
import { RULER } from '../../../ea_codegen/comment_box';
import { oneLine } from '../../../ea_codegen/mql';
import type { ReplayStats, SimulatedSource } from '../types';

const note = (hasGuards: boolean): string => `//|${' '.repeat(66)}|
//|  IMPORTANT: All original logic is preserved intact.             |
${
  hasGuards
    ? '//|  Code that keeps new trades away has been added, see "Applied". |'
    : '//|  Only selected input parameters have been changed.              |'
}
//|  Compile in MetaEditor (F5) and test on DEMO first.            |`;

interface About extends Omit<SimulatedSource, 'text'> {
  fileName: string;
  stats: Pick<ReplayStats, 'profit' | 'wr'>;
}

const listed = (name: string, entries: readonly string[]): string[] =>
  entries.map((entry) => `//|  ${name.padEnd(13)}: ${oneLine(entry).padEnd(45)}|`);

/** The comment above a patched source, which lists what was done to it. */
export function headerBox({ fileName, stats, values, hasGuards, applied, notApplied }: About, now: Date): string {
  return [
    RULER,
    '//|  OPTIMISATION IMPACT SIMULATOR — Patched Source                  |',
    `//|  Original file: ${(oneLine(fileName) || 'uploaded source').padEnd(45)}|`,
    `//|  Generated    : ${minuteStamp(now).padEnd(45)}|`,
    `//|  Simulated P&L: ${wholeMoney(stats.profit).padEnd(45)}|`,
    `//|  Win Rate     : ${(stats.wr * 100).toFixed(1).padEnd(45)}|`,
    `//|  Changes      : ${values}${' parameter(s) modified'.padEnd(43)}|`,
    ...listed(
      'Applied',
      applied.map(({ title, how }) => `${title}: ${how}`),
    ),
    ...listed(
      'Not applied',
      notApplied.map(({ title, reason }) => `${title}: ${reason}`),
    ),
    note(hasGuards),
    RULER,
    '',
  ].join('\n');
}
