import type { Handlers } from '../../bridge/operations';
import type { UpdateEvent, UpdateStatus } from '../../bridge/records';
import { createEvents } from './events';
import { judge } from './items';
import { openMemory } from './memory';
import { createRuns, type RunWorld } from './runs';
import { isUid, terminalWithId } from './terminal/scan';

/** All that the updater has to do with. */
export interface World extends RunWorld {
  /** The file in which the updater keeps its records. */
  file: string;
  /** Sends an event to the page, if there is one. */
  push(event: UpdateEvent): void;
}

/** Keeps the engines on this computer's charts at the newest release of their builds. */
export function createUpdater(world: World) {
  const { now, pause, credential, live } = world;
  const memory = openMemory(world.file);
  const { store } = memory;
  const events = createEvents(now, world.push, world.notify);
  const rules = { live, repeats: world.computer.env.QV_ENGUPD_TEST === '1' };
  const { last, restarts, run, decided, tick, watchOrders, withdrawOrders } = createRuns(
    world,
    memory,
    rules,
    events.raise,
  );

  async function status(): Promise<UpdateStatus> {
    const { check, at, error } = last;
    return {
      settings: store.settings,
      items: check?.charts.map((chart) => judge(chart, check, store, rules).item) ?? [],
      events: events.last(50),
      lastCheck: at,
      error,
      signedIn: !check?.releases.refused && !!(await credential.give()),
      busy: !!last.run,
    };
  }

  /** What the page asks for. */
  const handlers: Handlers<'qvUpdate'> = {
    async cred(given) {
      const taken = await credential.take(given?.token);
      if (taken === 'first' || last.check?.releases.refused) void pause(3000).then(() => run(true));
      return !!taken;
    },
    status,
    async settings(changes) {
      const { auto, window } = changes ?? {};
      if (auto !== undefined) store.settings.auto = !!auto;
      if (window === 'flat' || window === 'weekend') store.settings.window = window;
      await decided();
      return status();
    },
    async hold(uid, hold) {
      if (hold && isUid(uid)) store.hold[uid] = 1;
      else delete store.hold[uid];
      const pending = store.builds[uid]?.pending;
      if (pending) pending.despiteHold = false;
      await decided();
      return status();
    },
    async check(uid) {
      const wasHeld = uid in store.hold;
      // A run takes minutes while it makes newer copies of other engines. The trader may hold the version meanwhile.
      while (last.run) await last.run;
      if (uid in store.hold && !wasHeld) return status();
      const pending = store.builds[uid]?.pending;
      if (pending) Object.assign(pending, { byItself: false, despiteHold: uid in store.hold });
      restarts.askAgain();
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

  return { handlers, run, tick, watchOrders, withdrawOrders, isClosing: restarts.isClosing };
}
