import type { UpdateEvent, UpdateSettings } from '../../bridge/records';
import { nextWeekendOpen } from './market_hours';
import type { Pending } from './records';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** A trader who has just pressed "Update now" sees the result before the next question. */
const ASK_AFTER = MINUTE;
const SETTLE = 5 * MINUTE;
/** How long the newer copy may take to start. */
const VERIFY = 3 * MINUTE;
/** The engine's clock may run a little behind. */
const ANSWER_TOLERANCE = 120 * SECOND;

/** An engine's answer to its order. */
export interface Answer {
  at: number;
  /** "applied", "waiting", or "failed" and the reason. */
  what: string;
}

/** What terminals, charts and engines show of one pending update. */
export interface Facts {
  /** The copies that the build's charts name, in all terminals. */
  running: string[];
  /** Whether the only such chart stands in the terminal that has the newer copy. */
  inPlace: boolean;
  /** Whether that terminal's folder can be read, and whether the newer copy still lies in it. */
  terminal: 'missing' | 'has copy' | 'lacks copy';
  /** Whether the terminal has started since the newer copy is there: it learns of new files only then. */
  terminalStarted: boolean;
  /** Which copy has started last since the order went out, or since the preparation where there is none. */
  started?: 'newer' | 'older';
  /** Whether the logs could be read to their ends. */
  logsRead: boolean;
  answer?: Answer;
  /** An order for this build lies where engines look for it. */
  orderOut: boolean;
  window: UpdateSettings['window'];
}

type Effect =
  | { do: 'askRestart' | 'refreshTemplate' | 'writeOrder' | 'withdrawOrder' | 'clearOrder' }
  | { do: 'event'; kind: UpdateEvent['kind']; text: string };

/** `next` is "confirmed" once the newer copy runs, and "dropped" when the trader runs another copy by now. */
export interface Step {
  next: Pending | 'confirmed' | 'dropped';
  effects: Effect[];
}

export const RESTART_NOTE = 'installed; MetaTrader 5 must be restarted once (you are asked first)';
const SEVERAL_CHARTS = 'this build runs on more than one chart; it is updated when it runs on one';

const chartOf = ({ symbol }: Pending): string => symbol || 'its chart';
const doing = (...steps: Exclude<Effect, { do: 'event' }>['do'][]): Effect[] => steps.map((step) => ({ do: step }));

/** After the computer's clock was set back, what has happened lies in the future, and nothing would come after it. */
const notInFuture = (pending: Pending, now: number): Pending => ({
  ...pending,
  preparedAt: Math.min(pending.preparedAt, now),
  orderedAt: Math.min(pending.orderedAt, now),
  ackAt: Math.min(pending.ackAt, now),
});

function confirmed(pending: Pending): Step {
  const { release, to, dropped } = pending;
  const unused = dropped.length ? ` Inputs no longer used: ${dropped.join(', ')}.` : '';
  const text = `Engine updated to release ${release} on ${chartOf(pending)} (${to}).${unused}`;
  return { next: 'confirmed', effects: [{ do: 'event', kind: 'done', text }, ...doing('clearOrder')] };
}

function failed(pending: Pending, note: string): Step {
  const text = `Engine update to release ${pending.release} did not complete on ${chartOf(pending)}: ${
    note || 'unknown reason'
  }. Check the chart in MetaTrader 5.`;
  return {
    next: { ...pending, state: 'failed', note, told: true },
    effects: [{ do: 'event', kind: 'fail', text }, ...doing('clearOrder')],
  };
}

/** The engine may take its order only while the one chart that it runs on is known, as it was saved last. */
const mayOrder = ({ from }: Pending, { running, inPlace }: Facts): boolean =>
  running.length === 1 && running[0] === from && inPlace;

function prepared(given: Pending, facts: Facts, now: number): Step {
  const pending = { ...given, loaded: facts.terminalStarted };
  const age = now - pending.preparedAt;
  const withdraw = facts.orderOut ? doing('withdrawOrder') : [];
  if (!pending.capable || !mayOrder(pending, facts)) {
    const note = facts.running.length > 1 ? SEVERAL_CHARTS : pending.note;
    return { next: { ...pending, note }, effects: withdraw };
  }
  if (!facts.terminalStarted) {
    const ask = age >= ASK_AFTER ? doing('askRestart') : [];
    return { next: { ...pending, note: RESTART_NOTE }, effects: [...withdraw, ...doing('refreshTemplate'), ...ask] };
  }
  if (age < SETTLE) return { next: { ...pending, note: '' }, effects: [...withdraw, ...doing('refreshTemplate')] };
  return order(pending, facts, now);
}

function order(pending: Pending, { window }: Facts, now: number): Step {
  const deadline = window === 'flat' ? 0 : nextWeekendOpen(now);
  return {
    next: { ...pending, state: 'ordered', orderedAt: now, deadline, waiting: false, note: '' },
    effects: doing('refreshTemplate', 'writeOrder'),
  };
}

function ordered(pending: Pending, facts: Facts, now: number): Step {
  const { answer, orderOut } = facts;
  const what = answer && answer.at >= pending.orderedAt - ANSWER_TOLERANCE ? answer.what : '';
  if (what === 'applied') {
    // Its time may lie some minutes back already, so the newer copy has at least until the next run.
    const taken: Pending = { ...pending, state: 'applied', ackAt: Math.min(answer!.at, now) };
    return facts.started === 'newer' ? confirmed(taken) : { next: taken, effects: doing('clearOrder') };
  }
  if (what.startsWith('failed')) return failed(pending, `MetaTrader 5 could not apply the template (${what.slice(7)})`);
  const next = { ...pending, waiting: pending.waiting || what === 'waiting' };
  if (!mayOrder(pending, facts)) return { next, effects: orderOut ? doing('withdrawOrder') : [] };
  // It can be gone after a power cut, or was withdrawn.
  return orderOut ? { next, effects: doing('refreshTemplate') } : order(pending, facts, now);
}

function applied(pending: Pending, facts: Facts, now: number): Step {
  if (facts.started === 'newer') return confirmed(pending);
  const patience = facts.logsRead ? VERIFY : 10 * VERIFY;
  if (facts.terminal === 'missing' || now - pending.ackAt <= patience)
    return { next: pending, effects: facts.orderOut ? doing('clearOrder') : [] };
  return failed(
    pending,
    facts.started === 'older'
      ? 'the chart runs the earlier copy again'
      : 'the engine left its chart but the newer copy did not start; re-apply the template on that chart',
  );
}

function manual(pending: Pending, facts: Facts): Step {
  if (facts.started === 'newer') return confirmed(pending);
  return { next: pending, effects: mayOrder(pending, facts) ? doing('refreshTemplate') : [] };
}

const STEPS: Record<Pending['state'], (pending: Pending, facts: Facts, now: number) => Step> = {
  prepared,
  ordered,
  applied,
  manual,
  failed: (pending, { orderOut }) =>
    pending.told
      ? { next: pending, effects: orderOut ? doing('clearOrder') : [] }
      : failed(pending, pending.note ?? ''),
};

/** One step of a pending update, from what can be seen now. */
export function follow(given: Pending, facts: Facts, now: number): Step {
  const pending = notInFuture(given, now);
  const { running } = facts;
  // The terminal saves the copy that stands on the chart.
  if (running.length && running.every((name) => name === pending.to)) return confirmed(pending);
  if (['prepared', 'ordered', 'manual'].includes(pending.state)) {
    if (running.length === 1 && running[0] !== pending.from) return { next: 'dropped', effects: doing('clearOrder') };
    if (facts.terminal === 'lacks copy') return failed(pending, 'the newer copy is no longer in its folder');
  }
  return STEPS[pending.state](pending, facts, now);
}
