/** Which terminals are watched, and how the trader wants to be told. The host reads their logs. */
import { PRODUCT } from '../../bridge/product';
import type { LogKind, LogLines, UpdateEvent, WatchedTerminal, WatcherStatus } from '../../bridge/records';
import { DAY } from '../base/format';
import { judgeAbsence } from './alerts/restarts';
import { loadLogs } from './feed';
import { addEvent, bringUp } from './intake/event_list';
import { withoutNews } from './intake/known_lines';
import { judgeDeals } from './positions/server_deals';
import { render } from './screen/screen';
import type { LiveState } from './state';
import { asWritten, clockNow, logDay } from './times';

export interface TerminalRow extends WatchedTerminal {
  /** Ticked: watched from the next start on. */
  on: boolean;
}

const EVERY = 15_000;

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
  render(0);
}

const forHost = ({ id, label, dir, mql5 }: WatchedTerminal): WatchedTerminal => ({ id, label, dir, mql5 });

export const start = (): Promise<void> =>
  follow(window.qvWatch?.start(window.LIVE.terms.filter(({ on }) => on).map(forHost)));

export const stop = (): Promise<void> => follow(window.qvWatch?.stop());

/** Without a saved choice, each terminal is watched that there ever will be. */
export async function loadTerminals(): Promise<void> {
  const found = (await ask(window.qvMt5?.terminals()))?.terminals;
  if (!found) return;
  const { terms, settings } = window.LIVE;
  const isOn = (id: string) => terms.find((row) => row.id === id)?.on ?? settings.terminals?.includes(id) ?? true;
  window.LIVE.terms = found.map((terminal) => ({ ...forHost(terminal), on: isOn(terminal.id) }));
  render();
}

/** While no terminal is listed, there is no choice to keep. */
export function saveSettings(): void {
  const { terms, settings } = window.LIVE;
  if (terms.length) settings.terminals = terms.filter(({ on }) => on).map(({ id }) => id);
  void ask(window.qvWatch?.saveSettings(settings));
}

/** Takes in what a terminal logged on an earlier day. False when it kept no log then. */
export async function loadDay(terminalId: string, day: string): Promise<boolean> {
  const terminal = window.LIVE.terms.find(({ id }) => id === terminalId);
  if (!terminal) return false;
  // The terminal's own clock may be a day ahead.
  const present = [0, DAY].map((ahead) => logDay(clockNow() + ahead));
  const digits = day.replace(/\D/g, '');
  const isGrowing = present.includes(digits) && Boolean((await ask(window.qvWatch?.status()))?.terminals[terminalId]);
  const logs: LogLines[] = [];
  for (const kind of ['journal', 'experts'] satisfies LogKind[]) {
    const read = await ask(window.qvWatch?.readDay(forHost(terminal), kind, day));
    if (!read?.ok) continue;
    const log = { terminalId, label: terminal.label, kind, file: read.file, lines: read.lines, history: true };
    logs.push(isGrowing ? withoutNews(window.LIVE, log) : log);
  }
  await loadLogs(window.LIVE, terminalId, logs, async () => {
    render();
    await new Promise((resolve) => setTimeout(resolve));
  });
  if (!isGrowing) bringUp(window.LIVE, terminalId, digits);
  return logs.length > 0;
}

/** Advice that is followed in the wrong terminal can stop engines there. The seat is none of this computer's. */
function isOneOfSeveral(terminalId: string): boolean {
  const { terms } = window.LIVE;
  return !terms.some(({ id }) => id === terminalId) || terms.some(({ id, on }) => on && id !== terminalId);
}

/** Critical ones also go by mail, unless the trader does not want that. */
const notify: LiveState['notify'] = (alert, { terminalId, term }) => {
  const { settings } = window.LIVE;
  const email = alert.sev === 'CRITICAL' && settings.email !== false;
  const body = isOneOfSeveral(terminalId) ? `${term}: ${alert.body}` : alert.body;
  void ask(window.qvWatch?.notify({ ...alert, body, email, token: window.ULVR?.session?.token ?? '' }));
};

const UPDATE_LABELS: Partial<Record<UpdateEvent['kind'], string>> = {
  done: 'Engine updated',
  fail: 'Engine update failed',
  manual: 'Engine update: one step needed',
};

/** What the engine updater does stands among the lines of the engines. */
function takeUpdate({ t, kind, text }: UpdateEvent): void {
  addEvent(window.LIVE, {
    number: 0,
    t: asWritten(t),
    tod: '',
    src: '(App)',
    msg: text,
    kind: 'app',
    terminalId: '',
    term: `${PRODUCT.name} App`,
    day: '',
    history: false,
    raw: `engine update ${text}`,
    engine: '',
    chart: '',
    type: kind === 'fail' ? 'ALERT' : 'STATE',
    info: {},
    label: UPDATE_LABELS[kind] ?? 'Engine update',
    detail: text,
  });
  render();
}

function keepHouse(): void {
  const live = window.LIVE;
  judgeAbsence(live);
  for (const reading of live.readings.values()) if (!reading.loading) judgeDeals(live, reading);
  render();
}

/** Watching goes on after the page was loaded anew: from the beginning, since this page knows nothing yet. */
export async function startUp(): Promise<void> {
  const { qvWatch, qvUpdate, LIVE } = window;
  if (!qvWatch) return;
  LIVE.notify = notify;
  qvUpdate?.onEvent(takeUpdate);
  setInterval(keepHouse, EVERY);
  LIVE.settings = (await ask(qvWatch.settings())) ?? {};
  const wasRunning = (await ask(qvWatch.status()))?.running;
  // Its last lines would come before the first ones.
  if (wasRunning) await stop();
  qvWatch.onLines(LIVE.feed);
  await loadTerminals();
  if ((LIVE.settings.auto !== false || wasRunning) && LIVE.terms.some(({ on }) => on)) await start();
}
