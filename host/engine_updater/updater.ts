import type { Handlers } from '../../bridge/operations';
import type { UpdateEvent, UpdateStatus } from '../../bridge/records';
import type { ServiceAnswer } from '../build_service';
import { beginUpdates } from './check';
import type { createCredential } from './credential';
import { createEvents, type Notice } from './events';
import { followAll } from './follow_up';
import { type Check, judge } from './items';
import { isMarketClosed } from './market_hours';
import { openMemory } from './memory';
import { askReleases } from './releases';
import { createRestarts, type RestartWorld } from './restarts';
import { changedSince, isUid, type RunningChart, terminalWithId } from './scan';
import { lookAround, type Surroundings } from './sight';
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
  const events = createEvents(now, world.push, world.notify);
  const rules = { live, repeats: world.computer.env.QV_ENGUPD_TEST === '1' };
  let busy = false;
  let lastFull = 0;
  let lastError = '';
  let last: Check | undefined;
  /** Where the pending updates stood at the last check. */
  let shown = '';
  const isOrdered = (uid: string): boolean => store.builds[uid]?.pending?.state === 'ordered';
  /** Charts whose engines have an order; not known before the first look at them. */
  let ordered: RunningChart[] | undefined = Object.keys(store.builds).some(isOrdered) ? undefined : [];

  const progress = (): string =>
    Object.entries(store.builds)
      .map(([uid, { pending }]) => `${uid} ${pending ? pending.state + (pending.waiting ? 'w' : '') : '-'}`)
      .join('|');

  /** One look after the other, and none before what it is to see has happened. */
  const follow = inTurn(async () => {
    const sight = await lookAround(world, memory, starts);
    const followed = await followAll(sight, { memory, starts, now, raise: events.raise });
    ordered = sight.charts.filter(({ uid }) => isOrdered(uid));
    return followed;
  });

  const restarts = createRestarts({
    world,
    memory,
    starts,
    event: events.raise,
    whileClosed: follow.next,
    mayByItself: async () => live && store.settings.auto && isMarketClosed(now()),
  });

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
      const { wishes, fault } = await follow.next();
      if (fault) lastError = fault;
      await restarts.look(world.terminals(), wishes);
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
    signedIn: !!(await credential.give()),
    busy,
  });

  /** What the page asks for. */
  const handlers: Handlers<'qvUpdate'> = {
    async cred(given) {
      const taken = await credential.take(given?.token);
      if (taken === 'first') void pause(3000).then(() => run(true));
      return !!taken;
    },
    status,
    async settings(changes) {
      const { auto, window } = changes ?? {};
      if (auto !== undefined) store.settings.auto = !!auto;
      if (window === 'flat' || window === 'weekend') store.settings.window = window;
      memory.save();
      return status();
    },
    async hold(uid, hold) {
      if (hold && isUid(uid)) store.hold[uid] = 1;
      else delete store.hold[uid];
      memory.save();
      return status();
    },
    async check(uid) {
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
    /** Every two seconds: a terminal that restarts has its engines trading within ten. */
    async watchOrders(): Promise<void> {
      if (!follow.isBusy() && (ordered?.some(changedSince) ?? true)) await follow.next();
    },
    isClosing: restarts.isClosing,
  };
}
