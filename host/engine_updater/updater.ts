import type { Handlers } from '../../bridge/operations';
import type { Terminal, UpdateEvent, UpdateItem, UpdateStatus } from '../../bridge/records';
import type { ServiceAnswer } from '../build_service';
import { askReleases, checkChart } from './check';
import { cleanUp } from './clean_up';
import type { createCredential } from './credential';
import { createEvents, type Notice } from './events';
import { followUp, hasLoaded, type Sight, type Tools } from './follow_up';
import { openMemory } from './memory';
import { refreshTemplate } from './newer_copy';
import { openOrders, orderFolders } from './orders';
import type { Pending } from './records';
import { createRestarts, type Reason, type RestartWorld } from './restarts';
import { withRunningCopy } from './running_copy';
import { changedSince, isUid, type RunningChart, type Scan, scanCharts, terminalWithId } from './scan';
import { createStartLog } from './starts';

const MINUTE = 60_000;
/** How long the answers of the build service serve. */
const FULL_RUN = 30 * MINUTE;
/** A compile request is silent while the service works. */
const COMPILE_SILENCE = 150_000;

/** All that the updater has to do with. */
export interface World extends RestartWorld {
  /** Its store. */
  file: string;
  credential: ReturnType<typeof createCredential>;
  terminals(): Terminal[];
  /** Data folders that the trader has added by hand. */
  addedFolders(): string[];
  askService(route: string, body: object, timeout?: number): Promise<ServiceAnswer>;
  /** To the page, if there is one. */
  push(event: UpdateEvent): void;
  notify(notice: Notice): void;
}

/** Keeps the engines on this computer's charts at the newest release of their builds. */
export function createUpdater(world: World) {
  const { now, pause, credential, live } = world;
  const memory = openMemory(world.file);
  const { store } = memory;
  const starts = createStartLog();
  const events = createEvents(now, world.push, world.notify);
  let busy = false;
  let lastFull = 0;
  let lastError = '';
  let items: UpdateItem[] = [];
  const isOrdered = (uid: string): boolean => store.builds[uid]?.pending?.state === 'ordered';
  /** Charts whose engines have an order; not known before the first look at them. */
  let ordered: RunningChart[] | undefined = Object.keys(store.builds).some(isOrdered) ? undefined : [];

  const restarts = createRestarts({
    world,
    memory,
    event: events.raise,
    whileClosed: refreshTemplates,
    isWanted: ({ to }) =>
      Object.values(store.builds).some(({ pending }) => pending?.state === 'prepared' && pending.to === to),
  });
  const reason = (terminal: Terminal, pending: Pending): Reason => ({
    terminal,
    pending,
    hasStarted: () => hasLoaded(starts, terminal, pending),
  });
  const tools: Tools = {
    memory,
    starts,
    now,
    raise: events.raise,
    askRestart: (terminal, pending) => restarts.ask(reason(terminal, pending)),
  };

  function see(): Sight {
    const orders = openOrders(orderFolders(world.computer, world.addedFolders()));
    try {
      const terminals = world.terminals();
      return { terminals, ...scanCharts(terminals, now()), orders };
    } catch (error) {
      return { terminals: [], charts: [], fault: (error as Error).message, orders };
    }
  }

  async function asRunning({ charts, fault }: Scan): Promise<Scan> {
    const scan: Scan = { charts: [], fault };
    for (const chart of charts)
      try {
        scan.charts.push(await withRunningCopy(chart, memory.recordOf(chart.uid), starts));
      } catch (error) {
        scan.fault = (error as Error).message;
      }
    return scan;
  }

  const watchOrdered = (charts: RunningChart[]): void => {
    ordered = charts.filter(({ uid }) => isOrdered(uid));
  };

  /** Templates take the inputs that terminals have just saved, before an engine can apply older ones. */
  function refreshTemplates(): void {
    const { charts, fault, orders } = see();
    for (const [uid, record] of Object.entries(store.builds)) {
      const { pending } = record;
      const [chart, ...others] = charts.filter((candidate) => candidate.uid === uid);
      if (!pending) continue;
      try {
        const isKnown = !fault && !others.length && chart?.name === pending.from;
        if (isKnown) refreshTemplate(chart, pending, record);
        else if (pending.state === 'ordered') orders.withdraw(uid);
      } catch (error) {
        orders.withdraw(uid);
        lastError = (error as Error).message;
      }
    }
    watchOrdered(charts);
    memory.save();
  }

  /** Changes when a pending update has come further. */
  const progress = (): string =>
    Object.entries(store.builds)
      .map(([uid, { pending }]) => `${uid} ${pending ? pending.state + (pending.waiting ? 'w' : '') : '-'}`)
      .join('|');

  /** Answers the last fault: one build's must not stop the others. */
  async function followAll(sight: Sight): Promise<string> {
    let fault = Object.values(store.builds).some(({ pending }) => pending) ? sight.fault : '';
    for (const [uid, record] of Object.entries(store.builds))
      try {
        await followUp(uid, record, sight, tools);
        await cleanUp(record, { terminals: sight.terminals, starts, now: now() });
      } catch (error) {
        fault = (error as Error).message;
      }
    return fault;
  }

  async function check(charts: RunningChart[], wanted: string): Promise<string> {
    lastFull = now();
    const uids = charts.map(({ uid }) => uid);
    const token = await credential.give();
    const releases = await askReleases([...new Set(uids)], token, world.askService);
    const means = {
      memory,
      starts,
      releases,
      wanted,
      live,
      repeats: world.computer.env.QV_ENGUPD_TEST === '1',
      now,
      raise: events.raise,
      compile: async (body: object) =>
        world.askService('/compile', { ...body, session_token: await credential.give() }, COMPILE_SILENCE),
    };
    const found: UpdateItem[] = [];
    let { error } = releases;
    for (const chart of charts)
      try {
        const count = uids.filter((uid) => uid === chart.uid).length;
        found.push(await checkChart(chart, { ...means, charts: count }));
      } catch (fault) {
        error = (fault as Error).message;
      }
    items = found;
    return error;
  }

  /** One run at a time; what is asked for meanwhile is dropped. */
  async function run(full: boolean, wanted = ''): Promise<void> {
    if (busy) return;
    busy = true;
    try {
      const sight = see();
      const before = progress();
      const fault = await followAll({ ...sight, ...(await asRunning(sight)) });
      watchOrdered(sight.charts);
      restarts.tidy();
      await restarts.checkClosed(sight.terminals, starts);
      if (fault) lastError = fault;
      if (full || wanted || progress() !== before)
        lastError = (await check((await asRunning(sight)).charts, wanted)) || fault;
    } catch (error) {
      lastError = (error as Error).message;
    } finally {
      memory.save();
      busy = false;
    }
  }

  const status = async (): Promise<UpdateStatus> => ({
    settings: store.settings,
    items,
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
      const item = items.find((candidate) => candidate.uid === uid);
      if (item) item.hold = !!hold;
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
      if (terminal && pending.state === 'prepared') {
        restarts.askAgain(terminal);
        void restarts.restart(reason(terminal, pending));
      }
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
    keepTemplates(): void {
      if (ordered?.some(changedSince) ?? true) refreshTemplates();
    },
    isClosing: restarts.isClosing,
  };
}
