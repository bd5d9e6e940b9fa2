import type { Handlers } from '../../bridge/operations';
import type { UpdateEvent, UpdateStatus } from '../../bridge/records';
import type { ServiceAnswer } from '../build_service';
import { beginUpdates } from './check';
import type { createCredential } from './credential';
import { createEvents, type Notice } from './events';
import { followAll, type Tools, toldBy } from './follow_up';
import { type Check, judge } from './items';
import { openMemory } from './memory';
import { createChartLog, isAtRest } from './on_charts';
import { openOrders, orderFolders } from './orders';
import { askReleases } from './releases';
import { createRestarts, type RestartWorld } from './restarts';
import { changedSince, isUid, terminalWithId } from './scan';
import { lookAround, type Sight, type Surroundings } from './sight';
import { createStartLog } from './starts';

const MINUTE = 60_000;
/** How long the answers of the build service serve. */
const FULL_RUN = 30 * MINUTE;
/** A compile request is silent while the service works. */
const COMPILE_SILENCE = 150_000;

/** All that the updater has to do with. */
export interface World extends RestartWorld, Surroundings {
  /** Its store. */
  file: string;
  credential: ReturnType<typeof createCredential>;
  askService(route: string, body: object, timeout?: number): Promise<ServiceAnswer>;
  /** To the page, if there is one. */
  push(event: UpdateEvent): void;
  notify(notice: Notice): void;
}

/** Each run begins after the one before has ended. */
function inTurn<T>(act: () => Promise<T>) {
  let running = 0;
  let last: Promise<unknown> = Promise.resolve();
  return {
    isBusy: (): boolean => running > 0,
    next(): Promise<T> {
      running++;
      const own = last.then(act).finally(() => running--);
      last = own.catch(() => {});
      return own;
    },
  };
}

/** Keeps the engines on this computer's charts at the newest release of their builds. */
export function createUpdater(world: World) {
  const { now, pause, credential, live } = world;
  const memory = openMemory(world.file);
  const { store } = memory;
  const starts = createStartLog();
  const onCharts = createChartLog();
  const events = createEvents(now, world.push, world.notify);
  const rules = { live, repeats: world.computer.env.QV_ENGUPD_TEST === '1' };
  let busy = false;
  let lastFull = 0;
  let lastError = '';
  let last: Check | undefined;
  /** Where the pending updates stood at the last check. */
  let shown = '';
  /** What the last look at the charts has found, and how much their logs told then. */
  let seen: { sight: Sight; told: string } | undefined;

  const progress = (): string =>
    Object.entries(store.builds)
      .map(([uid, { pending }]) => `${uid} ${pending ? pending.state + (pending.waiting ? 'w' : '') : '-'}`)
      .join('|');

  const tools: Tools = { memory, starts, onCharts, now, raise: events.raise };

  /** One look after the other, and none before what it is to see has happened. */
  const follow = inTurn(async () => {
    const sight = await lookAround(world, memory, starts);
    // Before the logs are read for what follows from them, or a line between would pass for known.
    seen = { sight, told: await toldBy(sight, tools) };
    return followAll(sight, tools);
  });

  const restarts = createRestarts({
    world,
    memory,
    starts,
    event: events.raise,
    whileClosed: follow.next,
    mayByItself: async (terminal) => live && store.settings.auto && (await isAtRest(terminal, onCharts, now())),
  });

  async function followAndAsk(): Promise<string> {
    const { wishes, fault } = await follow.next();
    if (fault) lastError = fault;
    await restarts.look(world.terminals(), wishes);
    return fault;
  }

  async function check(wanted: string): Promise<string> {
    lastFull = now();
    const { charts } = await lookAround(world, memory, starts);
    const token = await credential.give();
    const releases = await askReleases([...new Set(charts.map(({ uid }) => uid))], token, world.askService);
    const found: Check = { charts, releases, wanted, failures: new Map() };
    const compile = async (body: object) =>
      world.askService('/compile', { ...body, session_token: await credential.give() }, COMPILE_SILENCE);
    await beginUpdates(found, { memory, rules, now, compile, raise: events.raise });
    last = found;
    shown = progress();
    return releases.error;
  }

  /** One run at a time; what is asked for meanwhile is dropped. */
  async function run(full: boolean, wanted = ''): Promise<void> {
    if (busy) return;
    busy = true;
    try {
      const fault = await followAndAsk();
      if (full || wanted || progress() !== shown) lastError = (await check(wanted)) || fault;
    } catch (error) {
      lastError = (error as Error).message;
    } finally {
      memory.save();
      busy = false;
    }
  }

  const status = async (): Promise<UpdateStatus> => ({
    settings: store.settings,
    items: last?.charts.map((chart) => judge(chart, last!, store, rules).item) ?? [],
    events: events.last(50),
    lastCheck: lastFull,
    error: lastError,
    signedIn: !last?.releases.refused && !!(await credential.give()),
    busy,
  });

  /** An order that is out, or a question on the screen, may say something else than the trader wants now. */
  async function decided(): Promise<UpdateStatus> {
    memory.save();
    if (Object.values(store.builds).some(({ pending }) => pending)) await followAndAsk();
    return status();
  }

  /** What the page asks for. */
  const handlers: Handlers<'qvUpdate'> = {
    async cred(given) {
      const taken = await credential.take(given?.token);
      if (taken === 'first' || last?.releases.refused) void pause(3000).then(() => run(true));
      return !!taken;
    },
    status,
    async settings(changes) {
      const { auto, window } = changes ?? {};
      if (auto !== undefined) store.settings.auto = !!auto;
      if (window === 'flat' || window === 'weekend') store.settings.window = window;
      return decided();
    },
    async hold(uid, hold) {
      if (hold && isUid(uid)) store.hold[uid] = 1;
      else delete store.hold[uid];
      const pending = store.builds[uid]?.pending;
      if (pending) pending.despiteHold = false;
      return decided();
    },
    async check(uid) {
      const pending = store.builds[uid]?.pending;
      if (pending) Object.assign(pending, { byItself: false, despiteHold: uid in store.hold });
      restarts.askAgain();
      for (let tries = 0; busy && tries < 100; tries++) await pause(2000);
      await run(true, uid);
      return status();
    },
    async restart(uid) {
      const pending = store.builds[uid]?.pending;
      const terminal = pending && terminalWithId(world.terminals(), pending.term);
      if (terminal && pending.state === 'prepared') void restarts.restart(terminal, pending);
      return status();
    },
  };

  return {
    handlers,
    run,
    /** Once a minute. */
    tick(): Promise<void> {
      const age = now() - lastFull;
      // It is negative after the clock was set back.
      return run(age > FULL_RUN || age < 0);
    },
    /** Every two seconds: an engine takes its order as soon as it can, with what its template holds then. */
    async watchOrders(): Promise<void> {
      const isOut = Object.values(store.builds).some(({ pending }) => pending?.state === 'ordered');
      if (!isOut || follow.isBusy()) return;
      const isKnown = seen && !seen.sight.charts.some(changedSince) && (await toldBy(seen.sight, tools)) === seen.told;
      if (!isKnown) await (busy ? follow.next() : run(false));
    },
    /** While nobody looks, the trader may change what an order brings back. The next start sends them again. */
    withdrawOrders(): void {
      const orders = openOrders(orderFolders(world.computer, world.addedFolders()));
      for (const [uid, { pending }] of Object.entries(store.builds))
        if (pending?.state === 'ordered') orders.withdraw(uid);
    },
    isClosing: restarts.isClosing,
  };
}
