/**
 * Plays the hosted-seat module, with a seat that lives as long as the application. The broker server that is typed at
 * the sign-in chooses what happens: see MOODS.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type {
  LocalEngine,
  SeatAttachment,
  SeatEngine,
  SeatLine,
  SeatLogin,
  SeatRequest,
  SeatStatus,
} from '../../bridge/seat';
import type { Seat, SeatOptions } from '../../host/seat_bridge';

const CODE = '123456';
const TRIES = 3;
const MOST_ENGINES = 3;

const MOODS: Record<string, Partial<SeatStatus> & { state?: string }> = {
  refused: { state: 'login_refused' },
  failed: { state: 'failed' },
  silent: { host_online: false },
  /** The service cannot be reached until the application starts again. */
  offline: { ok: false, code: 'OFFLINE', error: 'The seat service cannot be reached. Check your connection.' },
  /** Another computer takes the seat. */
  elsewhere: { here: false, gone: 'moved' },
};

const now = (): number => Math.floor(Date.now() / 1000);
const refuse = (error: string, more: object = {}) => ({ ok: false, error, ...more });
const hash = (data: string | Buffer): string => createHash('sha256').update(data).digest('hex');

interface Installed extends LocalEngine {
  file: string;
}

/** An engine from elsewhere has no manifest. */
function uidOf(mql5: string, name: string): string {
  try {
    const manifest = join(mql5, 'Files/QV-Roruduzev', `${name}.manifest.json`);
    return JSON.parse(readFileSync(manifest, 'utf8')).build_uid;
  } catch {
    return name;
  }
}

const enginesOf = ({ terminals }: SeatOptions): Installed[] =>
  terminals().flatMap(({ id, label, mql5 }) => {
    const folder = join(mql5, 'Experts');
    return readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.ex5'))
      .map((file) => {
        const name = basename(file, '.ex5');
        return { build_uid: uidOf(mql5, name), name, terminal: label, terminalId: id, file: join(folder, file) };
      });
  });

export function createSeat(options: SeatOptions): Seat {
  let mood: (typeof MOODS)[string] = { here: false };
  let report = { state: 'login_needed', account: '', server: '' };
  let engines: SeatEngine[] = [];
  let requests: SeatRequest[] = [];
  let lines: SeatLine[] = [];
  let tries = TRIES;

  function record(kind: string, error?: string): void {
    const result = error ? { error } : null;
    requests = [{ kind, status: error ? 'failed' : 'done', created_at: now(), result }, ...requests].slice(0, 8);
  }

  function say({ name, symbol, period }: SeatEngine, message: string): void {
    const clock = new Date().toISOString().slice(11, 19);
    lines.push({ line: `${clock} ${name} (${symbol},${period}): ${message}`, at: now() });
  }

  function useCode(typed: unknown, done: () => void) {
    if (tries <= 0) return refuse('Too many wrong codes. Ask for a new one.');
    if (typed !== CODE) return refuse('This code is not right.', { tries_left: --tries });
    done();
    return { ok: true };
  }

  const trading = { balance: 9815.86, equity: 9808.86, currency: 'USD', positions: [{}, {}] };

  return {
    status(): SeatStatus {
      const said = lines;
      lines = [];
      const figures = report.state === 'running' ? trading : undefined;
      const status = { ...report, figures, engines };
      return {
        ok: true,
        here: true,
        host_online: true,
        status,
        status_at: now(),
        cmds: requests,
        lines: said,
        ...mood,
      };
    },
    request() {
      if (mood.gone === 'moved') return refuse('You have a seat on another computer.', { code: 'HAS_SEAT' });
      mood = {};
      return { ok: true };
    },
    login(_credential, argument) {
      const { login, server, password } = argument as SeatLogin;
      if (!login || !server || !password) return refuse('Enter account number, broker server and password.');
      mood = MOODS[server] ?? {};
      report = { state: mood.state ?? 'running', account: login, server };
      const refused = report.state === 'login_refused';
      record('login', refused ? `'${login}': authorization on ${server} failed (Invalid account)` : undefined);
      return { ok: true };
    },
    cmd(_credential, kind) {
      if (!report.account) return refuse('Sign the seat in to your broker first.');
      report.state = kind === 'stop' ? 'stopped' : 'running';
      record(String(kind));
      return { ok: true };
    },
    engines: () => ({ ok: true, engines: enginesOf(options).map(({ file: _, ...engine }) => engine) }),
    attach(_credential, argument) {
      const { terminalId, build_uid, name, symbol, period, consent } = argument as SeatAttachment;
      if (engines.length >= MOST_ENGINES) return refuse('Your seat runs three engines already.');
      if (!symbol) return refuse('Enter the symbol as your broker writes it.');
      if (engines.some((engine) => engine.name === name) && !consent)
        return refuse(`${name} already runs on your seat.`, { code: 'CONSENT' });
      const local = enginesOf(options).find((one) => one.terminalId === terminalId && one.build_uid === build_uid);
      const sha256 = hash(local ? readFileSync(local.file) : build_uid);
      const engine = { name, sha256, symbol, period, verified: true };
      engines = [...engines, engine];
      record('engine');
      say(engine, '[CCY] sizing S1-BOTH: lot 0.10 risks 100.00 USD = 1.00%');
      return { ok: true, file: `${name}.ex5`, sha256, local_sha256: local && sha256, symbol, period };
    },
    remove(_credential, name) {
      if (!engines.some((engine) => engine.name === name)) return refuse('This engine is not on your seat.');
      engines = engines.filter((engine) => engine.name !== name);
      record('engine_remove');
      return { ok: true };
    },
    code() {
      tries = TRIES;
      return { ok: true, sent_to: 'trader@example.test' };
    },
    move: (_credential, typed) =>
      useCode(typed, () => {
        mood = {};
      }),
    release: (_credential, typed) =>
      useCode(typed, () => {
        mood = { here: false, gone: 'ended' };
        engines = [];
      }),
  };
}
