import { reached } from '../../../mql_tools/source/reading/reached';
import { areOnOneLine } from '../../../mql_tools/source/reading/same_line';
import { loopsIn } from '../../../mql_tools/source/reading/statements';
import { findName, isMqlName } from '../../../strategy/mql_pattern';
import type { Insertion } from '../../source/changed_source';
import type { Expert } from '../../source/expert';
import type { Protection } from '../protection';

/** How a loop reads a position of the list, with its index. */
const READS = /\b(?:PositionGetTicket|PositionGetSymbol|SelectByIndex)\s*\(\s*([^()]*?)\s*\)/g;
const TESTS = /\bPOSITION_MAGIC\b|\.\s*Magic\s*\(\s*\)/;

/**
 * Adds a test of the magic number at the top of each loop over positions that has none. The test skips positions with
 * `continue`, which is safe only in a `for` that counts them itself: a `while` could run for ever.
 */
function addTests({ theirs, magic }: Expert): Insertion[] | string {
  const { code } = theirs;
  const loops = loopsIn(code);
  const declared = magic ? findName(code, magic) : -1;
  const found = new Map<number, string>();
  for (const { 1: index, index: place } of code.matchAll(READS)) {
    const around = loops.filter(({ start, end }) => start < place && place < end);
    const counting = around.findLast(
      ({ word, header }) => word === 'for' && isMqlName(index!) && findName(header, index!) >= 0,
    );
    const loop = counting ?? around.at(-1);
    if (!loop || reached(theirs, loop).some(({ start, end }) => TESTS.test(code.slice(start, end)))) continue;
    if (!counting?.body || declared > loop.start)
      return 'a loop over positions has no braces, or does not count them one by one';
    found.set(
      counting.body,
      `      if(PositionGetTicket(${index}) > 0 && PositionGetInteger(POSITION_MAGIC) != (long)${magic}) continue;  // [BLUEPRINT] own positions only`,
    );
  }
  return Array.from(found, ([at, lines]) => ({ at, lines }));
}

/** Whether the source has a magic number, even if not all orders carry it. */
const definesMagic = ({ magic, theirs }: Expert): boolean =>
  magic !== undefined ||
  theirs.inputs.some(({ type, name }) => /int|long/.test(type) && /magic$/i.test(name)) ||
  /MagicNumber\s*=\s*\d/i.test(theirs.text);

export const magicFilter: Protection = {
  id: 'magic_filter',
  priority: 'medium',
  category: 'Safety',
  offered(expert) {
    const { text, code } = expert.theirs;
    if (!/\bPositionsTotal\s*\(\s*\)/.test(code) || !definesMagic(expert)) return false;
    return !areOnOneLine(text, /PositionGet/i, /POSITION_MAGIC/i) && addTests(expert).length > 0;
  },
  card: () => ({
    title: 'Magic Number Filter in Position Loop',
    desc: 'Your EA loops over positions but does not filter by Magic Number. If multiple EAs run on the same symbol, this EA may manage positions opened by other EAs. This patch adds a magic number check to all position loops.',
    impact: 'Prevents cross-EA position interference',
    note: 'Note — this patches the source regex. Review the output to confirm correct placement.',
  }),
  needsMagic: true,
  insertions: addTests,
};
