import { namesIn } from '../../../strategy/mql_pattern';
import { definitions } from '../reading/definitions';
import { oncePerSource } from '../reading/once_per_source';
import { reached } from '../reading/reached';
import { partsOfIf, statementsIn } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { counts, lastingWrites, mayUndo, undoes, type Write } from './lasting_writes';

/** A block with a `return` at its end. */
const ENDS = /^\{[\s\S]*[;{}]\s*return\b[^;{}]*;\s*\}$/;

/** What a tick has run of a statement when it gets past it: of `if(inTrade) { Watch(); return; }` the condition. */
const passedParts = (code: string, piece: Place): Place[] =>
  partsOfIf(code, piece)?.flatMap((part) => passedParts(code, part)) ??
  (ENDS.test(code.slice(piece.start, piece.end)) ? [] : [piece]);

const byName = (writes: readonly Write[]): Map<string, Write> => new Map(writes.map((write) => [write.name, write]));

function readStatement(source: SourceView, statement: Place) {
  const { codeOf, allWrites, sureWrites } = lastingWrites(source);
  const pieces = reached(source, statement).map(codeOf);
  // Of what it calls, functions begin with a brace, and macros do not.
  const own = pieces.filter((piece, at) => !at || !piece.startsWith('{')).join('\n');
  const passed = passedParts(source.code, statement);
  const asking = /\breturn\b/.test(own)
    ? passed.flatMap((part) => reached(source, part)).map(codeOf)
    : (pieces.join('\n').match(/\bwhile\b[^;{}]*/g) ?? []);
  const writes = allWrites(statement);
  return {
    ...statement,
    /** All that may decide whether the tick goes on. */
    asked: namesIn(asking.join(' ')),
    writes,
    /** What a tick leaves behind that gets past it, and what others count that do not. */
    left: [...passed.flatMap(allWrites), ...writes.filter(counts)],
    sure: byName(sureWrites(statement)),
  };
}

/** Those of all functions, with the function's name. What they write is read once, however many variables are asked for. */
const allStatements = oncePerSource((source) =>
  Array.from(definitions(source)).flatMap(([name, bodies]) =>
    bodies
      .flatMap(({ start, end }) => statementsIn(source.code, { start: start + 1, end: end - 1 }))
      .map((statement) => ({ ...statement, name })),
  ),
);

/**
 * Whether a variable gets another value where positions or orders are looked at, as a flag that waits for the position of
 * an order: `if(HasPosition()) sent = false; if(sent) return; sent = true; trade.Buy(Lots);`. What the tick runs later
 * does not count.
 */
function awaitsOrder(source: SourceView, write: Write, later: Place): boolean {
  const { codeOf, writesIn } = lastingWrites(source);
  const isUndone = (statement: Place) =>
    writesIn(statement).some((other) => other.name === write.name && undoes(other, write));
  const looksAtOrders = (statement: Place) =>
    reached(source, statement).some((part) => /position|order|deal/i.test(codeOf(part)));
  return allStatements(source)
    .filter(({ start, end }) => start < later.start || end > later.end)
    .some((statement) => isUndone(statement) && (statement.name.startsWith('OnTrade') || looksAtOrders(statement)));
}

/**
 * Tells whether a lock is held at a place between two statements of a function. A lock keeps a tick from running while
 * another one does: `if(busy) return; busy = true; … busy = false;`. A tick that ends in between leaves the Expert Advisor
 * locked for good. So it does where a flag waits for an order that is not sent.
 */
export function lockFinder(source: SourceView, body: Place): (place: number) => boolean {
  const statements = statementsIn(source.code, body).map((statement) => readStatement(source, statement));
  /** Of the last bar, say: the tick asks for it together with what it is given. */
  const isMark = ({ name, value, isFixed }: Write): boolean =>
    !isFixed &&
    statements.some(({ asked }) => asked.includes(name) && namesIn(value).some((word) => asked.includes(word)));
  return (place) => {
    /** What earlier ticks have left, and decides on this one. */
    const asked = new Set<string>();
    /** What this tick has set before it asks. */
    const renewed = new Set<string>();
    /** What a tick that gets to the place has surely changed of what it asks. */
    const taken = new Map<string, Write>();
    /** What ticks leave behind that end at the place or ahead of it. */
    let left: Write[] = [];
    for (const statement of statements.filter(({ end }) => end <= place)) {
      for (const name of statement.asked) if (!renewed.has(name)) asked.add(name);
      for (const [name, write] of statement.sure)
        if (asked.has(name)) taken.set(name, write);
        else if (write.isSure) renewed.add(name);
      // Where a condition leads a write, only what the tick asks or counts can be a lock.
      const perhaps = statement.left.filter(
        (write) => asked.has(write.name) || (counts(write) && !renewed.has(write.name)),
      );
      left = [...left.filter(({ name }) => !statement.sure.has(name)), ...perhaps, ...statement.sure.values()];
    }
    // What one that runs to its end leaves behind: the last write of each holds.
    const behind = statements.filter(({ end }) => end > place);
    const released = byName(behind.flatMap(({ writes }) => writes));
    const surelyReleased = byName(behind.flatMap(({ sure }) => [...sure.values()]));
    const isReleased = (write: Write): boolean => {
      const perhaps = asked.has(write.name) ? released.get(write.name) : undefined;
      const surely = surelyReleased.get(write.name);
      // Where the market decides on a value, only what is asked and surely set again can be a lock.
      if (perhaps && surely && mayUndo(write, surely)) return true;
      return [perhaps, surely].some((other) => other?.isFixed && write.isFixed && undoes(write, other));
    };
    return (
      left.some(isReleased) ||
      [...taken.values()].some((write) => !isMark(write) && awaitsOrder(source, write, { start: place, end: body.end }))
    );
  };
}
