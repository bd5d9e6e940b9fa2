import type { UpdateEvent, UpdateItem } from '../../bridge/records';
import type { ServiceAnswer } from '../build_service';
import { RESTART_NOTE } from './follow';
import { hasLoaded } from './follow_up';
import type { Memory } from './memory';
import { prepareNewerCopy } from './newer_copy';
import type { BuildRecord, Pending } from './records';
import type { RunningChart } from './scan';
import type { StartLog } from './starts';

/** What the build service tells of a build. */
interface BuildInfo {
  uid: string;
  engine?: string;
  /** It can be built again. */
  has_config?: boolean;
  revoked?: boolean;
  /** In seconds. */
  created?: number;
  capable?: boolean;
}

interface Release {
  engine: string;
  version: string;
  /** In seconds. */
  released: number;
}

/** The newest releases of the engines on the charts. */
interface Releases {
  builds: Map<string, BuildInfo>;
  releases: Map<string, Release>;
  error: string;
}

type Ask = (route: string, body: object, timeout?: number) => Promise<ServiceAnswer>;

const listIn = <T>(value: unknown): T[] => (Array.isArray(value) ? value.filter(Boolean) : []);

/** One question for all builds. */
export async function askReleases(uids: string[], token: string | undefined, ask: Ask): Promise<Releases> {
  const none = { builds: new Map(), releases: new Map() };
  if (!uids.length) return { ...none, error: '' };
  if (!token) return { ...none, error: 'Open QV-Roruduzev once so it can check for engine updates.' };
  const { status, json } = await ask('/qvx/builds/info', { session_token: token, uids });
  if (json?.ok !== true) {
    const signIn = 'Open QV-Roruduzev and sign in again to check for engine updates.';
    return { ...none, error: status === 401 ? signIn : 'The update check could not reach the server.' };
  }
  return {
    builds: new Map(listIn<BuildInfo>(json.builds).map((build) => [build.uid, build])),
    releases: new Map(listIn<Release>(json.releases).map((release) => [release.engine, release])),
    error: '',
  };
}

export interface Means {
  memory: Memory;
  starts: StartLog;
  releases: Releases;
  /** How many charts run this build. */
  charts: number;
  /** The build that the trader wants to have updated now. */
  wanted: string;
  /** Updates may begin without a click. */
  live: boolean;
  /** In development the same release counts as a newer one. */
  repeats: boolean;
  now(): number;
  compile(body: object): Promise<ServiceAnswer>;
  raise(kind: UpdateEvent['kind'], text: string, uid: string): void;
}

const WAITING = 'waiting for the engine to close its positions';
const SEVERAL = 'this build runs on more than one chart; update it by hand';
const INCOMPLETE = 'the last attempt did not complete: ';

async function pendingItem(item: UpdateItem, pending: Pending, { term }: RunningChart, { starts }: Means) {
  const { state, note, waiting, to, template, capable } = pending;
  const restart = state === 'prepared' && !!capable && !(await hasLoaded(starts, term, pending));
  return { ...item, state, note: note || (waiting ? WAITING : ''), to, template, restart };
}

/** Why a newer release is not installed by itself, for the trader to read; nothing when it is. */
function reasonToWait({ failed, lastError, history }: BuildRecord, { version }: Release, mayBegin: boolean) {
  if (failed?.release === version) return INCOMPLETE + failed.note;
  if (history.some(({ release }) => release === version)) return 'an earlier copy runs again';
  if (mayBegin) return undefined;
  return lastError?.release === version ? INCOMPLETE + lastError.note : '';
}

async function prepare(item: UpdateItem, chart: RunningChart, build: BuildInfo, version: string, means: Means) {
  const { memory, now, compile, raise } = means;
  const { uid, name } = chart;
  const record = memory.recordOf(uid);
  const capable = !!(record.copies[name] ?? build).capable;
  let pending: Pending;
  try {
    pending = await prepareNewerCopy({ chart, version, capable, record, ask: compile, now });
  } catch (error) {
    const note = (error as Error).message.slice(0, 240);
    record.lastError = { release: version, at: now(), note };
    raise('fail', `Engine update for ${name} could not be fetched: ${note}`, uid);
    return { ...item, state: 'error' as const, note };
  }
  const { to, template, release, symbol } = pending;
  if (capable) pending.note = RESTART_NOTE;
  Object.assign(record, { engine: build.engine, pending, lastError: null });
  // The next build may take minutes.
  memory.save();
  if (capable) {
    const place = symbol || 'its chart';
    const then = 'the engine switches when it has no open position';
    raise('info', `Release ${release} is installed for ${name} on ${place}; ${then}.`, uid);
    return { ...item, state: 'prepared' as const, note: RESTART_NOTE, to, restart: true };
  }
  // Until the Navigator is refreshed, the terminal does not know the new file, and the template would take the
  // running engine off its chart.
  raise(
    'manual',
    `Release ${release} is installed for ${name}. This copy was built before automatic updates: in MetaTrader 5 ` +
      'right-click Expert Advisors in the Navigator, Refresh; then right-click the chart, Templates, ' +
      `"${template.replace(/\.tpl$/, '')}" once. The template holds the inputs as they were when the terminal was ` +
      'last closed. Later updates are automatic.',
    uid,
  );
  return { ...item, state: 'manual' as const, to, template };
}

/** Where a chart's engine stands; begins its update when that may begin now. */
export async function checkChart(chart: RunningChart, means: Means): Promise<UpdateItem> {
  const { memory, releases, now } = means;
  const { settings, hold } = memory.store;
  const { uid, name, symbol, term } = chart;
  const record = memory.recordOf(uid);
  const build = releases.builds.get(uid);
  const held = uid in hold;
  const item: UpdateItem = {
    uid,
    name,
    symbol,
    terminal: term.label,
    engine: build?.engine ?? null,
    state: 'unknown',
    release: '',
    hold: held,
    note: '',
  };
  if (!build) return item;
  if (!build.engine || build.has_config === false || build.revoked) return { ...item, state: 'fixed' };

  const release = releases.releases.get(build.engine);
  const copy = record.copies[name];
  Object.assign(item, { release: copy?.release ?? '', latest: release?.version ?? '' });
  const { pending } = record;
  if (pending?.state === 'failed' && pending.told) {
    record.failed = { release: pending.release, at: now(), note: pending.note ?? '' };
    record.pending = null;
  } else if (pending) return pendingItem(item, pending, chart, means);

  const isSame = !!release && release.released <= (copy?.at ?? build.created ?? 0);
  if (!release || (isSame && !means.repeats)) return { ...item, state: 'current' };
  if (means.wanted !== uid) {
    const note = isSame ? '' : reasonToWait(record, release, settings.auto && !held && means.live);
    if (note !== undefined) return { ...item, state: 'available', note };
  }
  if (means.charts > 1) return { ...item, state: 'manual', note: SEVERAL };
  return prepare(item, chart, build, release.version, means);
}
