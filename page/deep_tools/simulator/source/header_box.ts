import { minuteStamp, wholeMoney } from '../../../base/format';
import { RULER } from '../../../ea_codegen/comment_box';
import { oneLine } from '../../../ea_codegen/mql';
import type { NotApplied } from '../../source/changed_source';
import type { ReplayStats } from '../types';

const NOTE = `//|${' '.repeat(66)}|
//|  IMPORTANT: All original logic is preserved intact.             |
//|  Only selected input parameters have been changed.              |
//|  Compile in MetaEditor (F5) and test on DEMO first.            |`;

interface About {
  fileName: string;
  stats: Pick<ReplayStats, 'profit' | 'wr'>;
  /** Number of changed inputs. */
  changes: number;
  notApplied: readonly NotApplied[];
}

/** What was done to a source, above it. */
export function headerBox({ fileName, stats, changes, notApplied }: About, now: Date): string {
  return [
    RULER,
    '//|  OPTIMISATION IMPACT SIMULATOR — Patched Source                  |',
    `//|  Original file: ${(oneLine(fileName) || 'uploaded source').padEnd(45)}|`,
    `//|  Generated    : ${minuteStamp(now).padEnd(45)}|`,
    `//|  Simulated P&L: ${wholeMoney(stats.profit).padEnd(45)}|`,
    `//|  Win Rate     : ${(stats.wr * 100).toFixed(1).padEnd(45)}|`,
    `//|  Changes      : ${changes}${' parameter(s) modified'.padEnd(43)}|`,
    ...notApplied.map(({ title, reason }) => `//|  Not applied  : ${oneLine(`${title}: ${reason}`).padEnd(45)}|`),
    NOTE,
    RULER,
    '',
  ].join('\n');
}
