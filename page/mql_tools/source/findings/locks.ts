import { matchAt } from '../reading/match_at';
import { reached, runIn } from '../reading/reached';
import { partsOfIf, statementsIn } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { lastingWords, SHARED, withShared } from './shared_variables';

/** Begins with no blank: where a long comment was, that takes ages. */
const WRITE = /(\+\+|--)?\b([A-Za-z_]\w*)(?:\s*\[[^\]]*\])?(?:\s*((?:\+\+|--)(?!\s*\w)|[-+|&^]?=(?!=)[^;,)]*))?/g;
/** `busy=true`, `busy=!busy`, `locks++`, `locks=locks+1`, `state=BUSY` and `since=TimeCurrent(`, but not `last=bar`. */
const LOCK =
  /^(\w+)(?:\+\+|--|[-+|&^]?=[!~]?(?:\1[-+])?(?:\1|true|false|-?[\d.]+|[A-Z][A-Z\d_]*|(?:Time|GetTick)\w+\())$/;
const MAY_SKIP = /^(?:if|for|while|switch|static)\b/;
/** Runs at least once. */
const BLOCK = /(?:do\s*)?\{/y;
/** A block with a `return` at its end. */
const ENDS = /^\{[\s\S]*[;{}]\s*return\b[^;{}]*;\s*\}$/;

/** What a tick has run of a statement when it gets past it: of `if(inTrade) { Watch(); return; }` the condition. */
const passedParts = (code: string, piece: Place): Place[] =>
  partsOfIf(code, piece)?.flatMap((part) => passedParts(code, part)) ??
  (ENDS.test(code.slice(piece.start, piece.end)) ? [] : [piece]);

/** A variable that outlives the tick, and what it is given: "=true" or "++", and nothing where that is no lock's. */
type Write = readonly [name: string, value: string];

/** Each `busy = !busy` undoes the one before. */
const undoes = (value: string, other: string): boolean => value !== other || /[!^]/.test(value);

/**
 * Tells whether a lock is held at a place between two statements of a function. A lock keeps a tick from running while
 * another one does: `if(busy) return; busy = true; … busy = false;`. A tick that ends in between leaves the Expert Advisor
 * locked for good. `isWholeTick` tells that the function is all that a tick runs, and that the tick ends right there.
 */
export function lockFinder(source: SourceView, body: Place, isWholeTick = false): (place: number) => boolean {
  const lasting = lastingWords(source);
  const codeOf = ({ start, end }: Place): string => withShared(source.code.slice(start, end));
  const writesIn = (code: string): Write[] =>
    Array.from(code.matchAll(WRITE)).flatMap(([, before, name = '', written = before]) => {
      if (!written || !(lasting.has(name) || name.startsWith(SHARED))) return [];
      const value = written.replace(/\s/g, '');
      return [[name, LOCK.test(name + value) ? value : '']];
    });
  /** The writes that no condition leads, in a statement or in what it calls. */
  const sureWrites = (statement: Place): Write[] => {
    const block = matchAt(BLOCK, source.code, statement.start)?.[0];
    if (block)
      return statementsIn(source.code, { ...statement, start: statement.start + block.length }).flatMap(sureWrites);
    if (MAY_SKIP.test(codeOf(statement))) return [];
    const called = Array.from(runIn(source, statement).values()).flat();
    const inner = called.flatMap(({ start, end }) => statementsIn(source.code, { start: start + 1, end }));
    const codes = [statement, ...inner].map(codeOf);
    return codes.filter((code) => !MAY_SKIP.test(code)).flatMap(writesIn);
  };
  const statements = statementsIn(source.code, body).map((statement) => {
    const pieces = reached(source, statement).map(codeOf);
    const whole = pieces.join('\n');
    // Of what it calls, functions begin with a brace, and macros do not.
    const own = pieces.filter((piece, at) => !at || !piece.startsWith('{')).join('\n');
    const asking = /\breturn\b/.test(own) ? whole : (whole.match(/\bwhile\b[^;{}]*/g) ?? []).join();
    return {
      end: statement.end,
      /** All that may decide whether the tick goes on. */
      asked: asking.match(/\w+/g) ?? [],
      writes: writesIn(whole),
      /** The names of what a tick writes that gets past it. */
      passed: passedParts(source.code, statement)
        .flatMap((part) => reached(source, part))
        .flatMap((part) => writesIn(codeOf(part)))
        .map(([name]) => name),
      sure: sureWrites(statement),
    };
  });
  const writes = statements.flatMap((statement) => statement.writes);
  const last = new Map(writes);
  /** The names of what is given more than one value. */
  const changing = new Set(writes.flatMap(([name, value]) => (undoes(value, last.get(name)!) ? name : [])));
  return (place) => {
    const asked = new Set<string>();
    /** What ticks leave behind that end at the place or ahead of it. */
    let left: Write[] = [];
    const passed: string[] = [];
    for (const statement of statements.filter(({ end }) => end <= place)) {
      for (const name of statement.asked) asked.add(name);
      const sure = new Map(statement.sure);
      // Where a condition leads a write, only what the tick asks can be a lock.
      const perhaps = statement.writes.filter(([name]) => asked.has(name));
      left = [...left.filter(([name]) => !sure.has(name)), ...perhaps, ...sure];
      passed.push(...statement.passed.filter((name) => asked.has(name)), ...sure.keys());
    }
    // Where a tick gets to the place and changes nothing that is asked, the next one gets there, too: so it is with a
    // flag for an open position.
    const changesNothing = isWholeTick && !passed.some((name) => asked.has(name) && changing.has(name));
    // What one that runs to its end leaves behind: the last write of each holds.
    const behind = statements.filter(({ end }) => end > place);
    const released = new Map(behind.flatMap((statement) => statement.writes));
    const surelyReleased = new Map(behind.flatMap(({ sure }) => sure));
    return left.some(([name, value]) => {
      if (asked.has(name) && changesNothing) return false;
      const other = (asked.has(name) ? released : surelyReleased).get(name);
      return value && other && undoes(value, other);
    });
  };
}
