import { fillTemplate, inputGroup } from '../../ea_codegen/mql';
import { takenField, withFreeNames } from '../../mql_tools/source/changes/free_names';
import { printInputs } from '../../mql_tools/source/changes/new_inputs';
import { isTaken, NO_MAGIC, NO_TICK } from '../../mql_tools/source/findings/reasons';
import type { Insertion } from '../source/changed_source';
import { callPlace, type Expert, type Named } from '../source/expert';
import hourCheck from '../source/hour_check.mqh';
import selectedHistory from '../source/selected_history.mqh';
import moveStop from './move_stop.mqh';
import ownPosition from './own_position.mqh';
import type { Findings, Protection } from './protection';

/** What a protection adds to a source. */
export interface Pieces {
  /** The protection's inputs, and what else is declared with them. */
  declarations: string;
  code: string;
  /** The protection's line in `OnTick`, which no guard may keep from running. */
  call: Insertion[];
  insertions: Insertion[];
}

/** A protection's functions, with the names that this source uses for its symbol and magic number. */
export function codeIn({ code = '' }: Protection, expert: Named): string {
  const names = { symbol: expert.symbol, magic: expert.magic ?? 'MagicNumber' };
  const filled = fillTemplate(typeof code === 'string' ? code : code(expert), {
    ...names,
    ownPosition: fillTemplate(ownPosition, names),
    moveStop: fillTemplate(moveStop, names),
    hourCheck,
    selectedHistory,
  });
  return withFreeNames(expert.source, filled);
}

export const declarationsOf = ({ group, inputs, variables }: Protection, found: Findings): string =>
  [group && inputGroup(`${group} (Blueprint)`), inputs && printInputs(inputs(found)), variables && `\n${variables}`]
    .filter(Boolean)
    .join('\n');

/** The lines that a protection puts into `OnTick`, or into the entry checks. */
export const linesOf = ({ guard, call }: Protection, found: Findings): { guard?: string; call?: string } => ({
  guard: guard && `   ${guard(found)}`,
  call: call && `   ${call}`,
});

/** The functions, inputs and variables that a text declares. */
const declaredIn = (text: string): string[] =>
  Array.from(
    text.matchAll(/^(?:input )?(?:void|bool|int|double|string|datetime)\s+(\w+)\s*[(=]/gm),
    ([, name]) => name!,
  ).filter((name) => name !== 'OnTradeTransaction');

/** All that a protection adds, or why this source cannot take it: it goes in whole or not at all. */
export function piecesOf(protection: Protection, expert: Expert, found: Findings): Pieces | string {
  const { magic, guards, has } = expert;
  const usesMagic = protection.needsMagic || /\{\{(?:magic|ownPosition)\}\}/.test(String(protection.code));
  if (usesMagic && !magic) return NO_MAGIC;
  if (protection.watchesChart && found.report.summary._severalSymbols)
    return "the source trades several symbols, and this would look at the chart's alone";
  const declarations = declarationsOf(protection, found);
  const code = codeIn(protection, expert);
  const taken = declaredIn(`${declarations}\n${code}`).find(has) ?? takenField(expert.source, code);
  if (taken) return isTaken(taken);

  const { guard, call } = linesOf(protection, found);
  const place = callPlace(expert);
  if (guard && guards.missing) return guards.missing;
  if (call && place === undefined) return NO_TICK;
  const others = protection.insertions?.(expert, found) ?? [];
  if (typeof others === 'string') return others;
  return {
    declarations,
    code,
    call: call ? [{ at: place!, lines: call }] : [],
    insertions: [...(guard ? guards.places.map((at) => ({ at, lines: guard })) : []), ...others],
  };
}
