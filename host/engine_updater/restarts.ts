import { RESTART_QUESTION } from '../../bridge/host_captions';
import type { Terminal, UpdateEvent } from '../../bridge/records';
import type { Notice } from './events';
import { isMarketClosed } from './market_hours';
import type { Memory } from './memory';
import type { Pending } from './records';
import { type Means, type RestartSteps, type Running, restartSteps } from './restart_steps';
import { terminalWithId } from './scan';
import { hasTerminalStarted, logEnd, type StartLog } from './starts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const { title } = RESTART_QUESTION;

/** How long a terminal that was asked to close is watched. */
const PATIENCE: Record<Running, number> = { yes: 10 * MINUTE, unclear: DAY, no: 0 };

export interface Question {
  message: string;
  detail: string;
  buttons: string[];
  /** Takes the question off the screen. */
  signal: AbortSignal;
}

export interface RestartWorld extends Means {
  now(): number;
  /** Whether this run of the application may do anything without a click. */
  live: boolean;
  /** Answers with the place of the chosen button. */
  ask(question: Question): Promise<number>;
  notify(notice: Notice): void;
}

/** The update for which a terminal is restarted. */
export interface Reason {
  terminal: Terminal;
  pending: Pending;
  /** Whether the terminal has started since the newer copy is there. */
  hasStarted(): Promise<boolean>;
}

interface State {
  /** The update that was asked for last. */
  asked?: Pending;
  /** On the screen. */
  question?: AbortController;
  /** When the terminal restarts by itself. */
  due: number;
  /** No question before this. */
  laterUntil: number;
  busy: boolean;
  /** It was asked to close and has not been started yet. */
  closing?: boolean;
  /** The update for which it was closed last: a second time only the trader decides. */
  closedFor?: string;
}

interface Surroundings {
  world: RestartWorld;
  memory: Memory;
  event(kind: UpdateEvent['kind'], text: string): void;
  /** Runs between the close, at which the terminal saves its charts, and the start. */
  whileClosed(): void;
  /** Whether an update still waits for its terminal. */
  isWanted(pending: Pending): boolean;
}

/** Restarts terminals once so that they load newer copies: after a question, or by themselves in a closed market. */
export function createRestarts({ world, memory, event, whileClosed, isWanted }: Surroundings) {
  const { now, pause } = world;
  const states = new Map<string, State>();
  const { store } = memory;

  const stateOf = ({ id }: Terminal): State => {
    let state = states.get(id);
    if (!state) states.set(id, (state = { due: 0, laterUntil: 0, busy: false }));
    return state;
  };

  /** Repeats a test every two seconds. */
  async function wait(times: number, isOver: () => Promise<boolean>): Promise<boolean> {
    for (let n = 0; n < times; n++) {
      await pause(2 * SECOND);
      if (await isOver()) return true;
    }
    return false;
  }

  const missing = ({ label }: Terminal): string =>
    `${label} was closed for an engine update and has NOT been seen starting again. Start MetaTrader 5 now.`;

  /** Answers whether it has closed. By then it has saved its charts, and they show what the trader has changed. */
  async function closeAndStart(way: RestartSteps): Promise<boolean> {
    await way.close();
    if (!(await wait(45, async () => (await way.isRunning()) === 'no'))) return false;
    try {
      whileClosed();
    } finally {
      // Whatever went wrong, the engines must trade again.
      await pause(3 * SECOND);
      way.start();
    }
    return true;
  }

  /** Answers how long nobody is asked again. */
  async function steps({ terminal, pending, hasStarted }: Reason, state: State, byItself: boolean): Promise<number> {
    const { label, id } = terminal;
    const { release } = pending;
    const way = restartSteps(terminal, world);
    const running = await way?.isRunning();
    if (!way || running === 'unclear') {
      const reason = `the newer engine release ${release} is installed and loads when the terminal starts`;
      event('manual', `Restart ${label} once: ${reason}.`);
      return 6 * HOUR;
    }
    // Its next start loads the copy.
    if (running === 'no') return 10 * MINUTE;
    // The computer may have slept until now.
    if (byItself && !isMarketClosed(now())) return 0;

    event('info', `Restarting ${label} to load engine release ${release}.`);
    // Whatever ends this program now, its next start knows that a terminal may be missing.
    store.closed[id] = { at: now(), journal: logEnd(terminal, 'journal') };
    memory.save();
    Object.assign(state, { closing: true, closedFor: pending.to });
    const closed = await closeAndStart(way).finally(() => {
      state.closing = false;
    });
    if (!closed) {
      event('fail', `${label} did not close for the engine update. Restart it by hand when convenient.`);
      return HOUR;
    }
    // A log that cannot be read for a moment is read again.
    const started = await wait(60, () => hasStarted().catch(() => false));
    delete store.closed[id];
    memory.save();
    if (!started) {
      event('fail', missing(terminal));
      return HOUR;
    }
    const then = `the engine switches to release ${release} when it has no open position`;
    event('info', `${label} is running again; ${then}.`);
    return 0;
  }

  async function restart(reason: Reason, byItself = false): Promise<void> {
    const { terminal } = reason;
    const state = stateOf(terminal);
    if (state.busy) return;
    state.busy = true;
    try {
      const quiet = (await reason.hasStarted()) ? 0 : await steps(reason, state, byItself);
      if (quiet) state.laterUntil = now() + quiet;
    } catch (error) {
      const { message } = error as Error;
      event('fail', `The restart of ${terminal.label} failed: ${message}. Check that MetaTrader 5 is running.`);
    } finally {
      state.busy = false;
    }
  }

  const isAutomatic = ({ closedFor }: State, { to }: Pending): boolean =>
    world.live && store.settings.auto && isMarketClosed(now()) && closedFor !== to;

  function announce({ terminal: { label }, pending: { release } }: Reason, automatic: boolean): void {
    const then = automatic ? 'automatic in 10 minutes' : 'open QV-Roruduzev to confirm';
    world.notify({ body: `${title} — ${then}.`, silent: false });
    const how = automatic ? 'automatic in 10 minutes, market closed' : `waiting for "${RESTART_QUESTION.now}"`;
    event('info', `${title}: ${label}, release ${release} (${how}).`);
  }

  const detail = ({ terminal: { label }, pending }: Reason, automatic: boolean): string =>
    [
      `Release ${pending.release} is installed for the ${pending.symbol} chart in ${label} (${pending.from}).`,
      'MetaTrader 5 loads a new engine file only when it starts, so this terminal has to be restarted once. ' +
        'It takes about 20 seconds. Open positions keep their stops and every engine comes back on its chart, as ' +
        'after any restart; the engine then moves to the new release when it has no open position.',
      automatic
        ? 'The market is closed: QV-Roruduzev will restart the terminal by itself in 10 minutes unless you choose Later.'
        : `Nothing is restarted until you choose "${RESTART_QUESTION.now}".`,
    ].join('\n\n');

  async function question(reason: Reason, state: State, automatic: boolean): Promise<void> {
    const own = new AbortController();
    state.question = own;
    const buttons = [RESTART_QUESTION.now, RESTART_QUESTION.later];
    const answer = await world
      .ask({ message: title, detail: detail(reason, automatic), buttons, signal: own.signal })
      .catch(() => undefined);
    const replaced = state.question !== own;
    if (!replaced) state.question = undefined;
    // Taking a question off the screen counts as "Later", and nobody has said that.
    if (answer === undefined || (replaced && answer !== 0)) return;
    state.due = 0;
    if (answer !== 0) state.laterUntil = now() + 6 * HOUR;
    else if (isWanted(reason.pending)) await restart(reason);
  }

  function takeBack(state: State): void {
    const old = state.question;
    state.question = undefined;
    old?.abort();
  }

  return {
    restart,
    /** While a terminal is closed by this program, nobody else will start it. */
    isClosing: (): boolean => [...states.values()].some(({ closing }) => closing),

    /** Asks, unless that was done a short while ago. */
    ask(reason: Reason): void {
      const state = stateOf(reason.terminal);
      if (state.busy) return;
      if (state.due && now() >= state.due) {
        state.due = 0;
        if (isAutomatic(state, reason.pending)) return void restart(reason, true);
        // The computer has slept, and the market is open again: the question on the screen says something else.
        takeBack(state);
      }
      if (state.question || state.due || now() < state.laterUntil) return;
      const automatic = isAutomatic(state, reason.pending);
      state.asked = reason.pending;
      if (automatic) state.due = now() + 10 * MINUTE;
      announce(reason, automatic);
      void question(reason, state, automatic);
    },

    /** Takes back what the trader has settled by restarting the terminal. */
    tidy(): void {
      for (const state of states.values()) {
        if (!state.asked || isWanted(state.asked)) continue;
        takeBack(state);
        Object.assign(state, { asked: undefined, due: 0 });
      }
    },

    /** The trader wants to go on. */
    askAgain(terminal?: Terminal): void {
      for (const state of terminal ? [stateOf(terminal)] : states.values()) {
        state.laterUntil = 0;
        if (terminal) state.due = 0;
      }
    },

    /** Looks after terminals that closed late, or were left closed when this program ended. */
    async checkClosed(terminals: Terminal[], starts: StartLog): Promise<void> {
      for (const [id, closed] of Object.entries(store.closed)) {
        const terminal = terminalWithId(terminals, id);
        const isRestarting = () => states.get(id)?.busy;
        if (isRestarting()) continue;
        if (!terminal || !(await hasTerminalStarted(starts, terminal, closed))) {
          const running = (terminal && (await restartSteps(terminal, world)?.isRunning())) ?? 'unclear';
          // It may close late, or not at all.
          if (isRestarting() || Math.abs(now() - closed.at) < PATIENCE[running]) continue;
          if (running === 'no') event('fail', missing(terminal!));
        }
        delete store.closed[id];
      }
    },
  };
}
