/** Which terminals are watched. The host reads their logs. */
import type { WatchedTerminal, WatcherStatus } from '../../bridge/records';

export interface TerminalRow extends WatchedTerminal {
  /** Ticked: watched from the next start on. */
  on: boolean;
}

declare global {
  interface LiveMonitor {
    /** Whether logs are watched, as the host said last. */
    on: boolean;
    terms: TerminalRow[];
    start(): Promise<void>;
    stop(): Promise<void>;
  }
}

/** A reply that fails or is empty leaves everything as it was. */
async function ask<T>(request: Promise<T> | undefined): Promise<T | undefined> {
  try {
    return (await request) ?? undefined;
  } catch (error) {
    console.warn('[live_monitoring]', error);
    return undefined;
  }
}

async function follow(request: Promise<WatcherStatus> | undefined): Promise<void> {
  const status = await ask(request);
  if (status) window.LIVE.on = status.running;
}

export const watching = {
  on: false,
  terms: [] as TerminalRow[],
  start(): Promise<void> {
    const ticked = window.LIVE.terms.filter(({ on }) => on);
    return follow(window.qvWatch?.start(ticked.map(({ id, label, dir, mql5 }) => ({ id, label, dir, mql5 }))));
  },
  stop: (): Promise<void> => follow(window.qvWatch?.stop()),
};
