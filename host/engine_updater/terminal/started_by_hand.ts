import type { Start } from './starts';

const SECOND = 1000;
/**
 * The terminal starts its engines once more when it logs in: "authorized on". That it is "synchronized" comes a second
 * later, on a busy computer more than ten. The two logs do not keep step to the millisecond.
 */
const BEFORE_LOGIN = SECOND;
const AFTER_LOGIN = 10 * SECOND;
/** After the terminal's own start they have much to read, and say only then that they have started. */
const AFTER_FIRST_LOGIN = 60 * SECOND;

/** The trader looks at another timeframe, and the engine goes on there with its inputs. */
const isLook = (start: Start, before: Start | undefined): boolean =>
  before?.symbol === start.symbol && before?.timeframe !== start.timeframe;

interface Explained {
  /** The last start that neither the terminal's own start nor a login explains: each is the reason for one. */
  byHand?: Start;
  /** The logins that are the reason for none. */
  idle: Set<Start>;
  /** How long after a login the engine may say that it has started. */
  patience: number;
}

/** Which of several logins that can explain a start does so: the first, or the one whose time is over soonest. */
type Choice = 'first' | 'soonest over';

function explain(starts: Start[], hasTerminalStarted: boolean, logins: Start[], choice: Choice): Explained {
  const [first] = hasTerminalStarted ? logins : [];
  const idle = new Set(logins);
  let patience = AFTER_LOGIN;
  let byHand: Start | undefined;
  const latest = (login: Start): number => login.at + (login === first ? AFTER_FIRST_LOGIN : patience);
  for (const [n, start] of starts.entries()) {
    if (isLook(start, starts[n - 1]) || (hasTerminalStarted && !n)) continue;
    const reasons = [...idle].filter((login) => start.at >= login.at - BEFORE_LOGIN && start.at <= latest(login));
    if (choice === 'soonest over') reasons.sort((a, b) => latest(a) - latest(b));
    const [reason] = reasons;
    if (!reason) byHand = start;
    else idle.delete(reason);
    // An engine that is slow once is so at each login.
    if (reason && reason === first) patience += Math.max(0, start.at - first.at);
  }
  return { byHand, idle, patience };
}

/** Each line that an engine says at its start, as often as it has said it. */
const byLine = (starts: Start[]): Start[][] =>
  [...new Set(starts.map(({ name, line }) => name + line))].map((own) =>
    starts.filter(({ name, line }) => name + line === own),
  );

/** The logins that left an engine alone which the first one had started. */
function leftAlone(starts: Start[], logins: Start[]): Start[] {
  // An engine that was attached since has not seen the first login.
  const { idle, patience } = explain(starts, true, logins, 'soonest over');
  if (idle.has(logins[0]!)) return [];
  const alone: Start[] = [];
  let next: Start | undefined;
  for (const login of logins.toReversed()) {
    // A slow engine says it once for two logins in a row.
    const isClear = !next || next.at - login.at > patience || alone.includes(next);
    if (idle.has(login) && isClear) alone.push(login);
    next = login;
  }
  return alone;
}

/**
 * When the engine of a chart was started last other than by its terminal. Whoever did that may have changed its inputs,
 * and no file tells. `others` are the starts of the engines beside it.
 */
export function startedByHand(
  engine: Start[],
  terminal: Start | undefined,
  journal: Start[],
  others: Start[],
): number | undefined {
  // From there on by the order of lines: a clock that was set back would hide them.
  const sinceStart = (starts: Start[]) => {
    const first = terminal ? starts.findIndex(({ at }) => at >= terminal.at) : 0;
    return first < 0 ? [] : starts.slice(first);
  };
  const told = terminal ? journal.slice(journal.lastIndexOf(terminal) + 1) : journal;
  const allLogins = told.filter(({ line }) => line === 'login');
  // A login starts all engines of its terminal again, or none.
  const idle = terminal ? byLine(sinceStart(others)).flatMap((starts) => leftAlone(starts, allLogins)) : [];
  const logins = allLogins.filter((login) => !idle.includes(login));
  const attached = told.filter(({ line }) => line === 'attached').slice(terminal ? 1 : 0);
  const own = sinceStart(engine);
  const byHand = (['session', 'banner'] as const).map(
    (kind) =>
      explain(
        own.filter(({ line }) => line === kind),
        !!terminal,
        logins,
        // The first login has a minute: left idle, it would explain what the trader does in it.
        'first',
      ).byHand,
  );
  const times = [attached.at(-1), ...byHand].flatMap((start) => start?.at ?? []);
  return times.length ? Math.max(...times) : undefined;
}
