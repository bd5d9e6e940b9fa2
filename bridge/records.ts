/** The records that cross the bridge. They are copied, so they hold plain values and byte arrays only. */

export interface DataFile {
  name: string;
  /** Time of last change, milliseconds since 1970 UTC. */
  mtimeMs: number;
  bytes: number;
}

export interface DataListing {
  /** The Data folder, or none when there is no such folder. */
  dir: string | null;
  /** Newest first. */
  files: DataFile[];
  error?: string;
}

export type TourStatus = { cached: false } | { cached: true; stale: boolean; path: string; bytes: number };

export type TourVideo =
  { ok: true; path: string; cached: boolean; unverified?: boolean; updated?: boolean } | { ok: false; error: string };

export interface Terminal {
  id: string;
  label: string;
  /** The terminal's data folder. */
  dir: string;
  /** Its MQL5 folder. */
  mql5: string;
}

export interface TerminalList {
  ok: boolean;
  /** Most recently used first. */
  terminals: Terminal[];
  platform?: string;
  error?: string;
}

export type AddedTerminal = (TerminalList & { added?: string }) | { ok: false; canceled?: boolean; error?: string };

export type InstallResult =
  | {
      ok: true;
      terminal: Pick<Terminal, 'id' | 'label' | 'dir'>;
      ex5?: string;
      navigator?: string;
      template?: string | null;
      written: string[];
    }
  | { ok: false; error: string; written?: string[] };

export interface WatcherStatus {
  running: boolean;
  /** Start time in milliseconds. */
  since?: number;
  terminals: Record<string, { label: string; files: unknown }>;
}

export type WatchSettings = Record<string, unknown>;

export type LogKind = 'journal' | 'experts';

export type DayLog = { ok: true; file: string; lines: string[] } | { ok: false; error: string; file?: string };

export interface DayList {
  /** Days as YYYYMMDD, newest first. */
  journal: string[];
  experts: string[];
}

export interface Alert {
  title: string;
  body: string;
  sev: string;
  /** Whether the build service also sends it by e-mail. */
  email?: boolean;
  key?: string;
  token?: string;
  meta?: unknown;
}

export interface LogLines {
  terminalId: string;
  label: string;
  kind: LogKind | 'engine';
  file: string;
  lines: string[];
  history: boolean;
}

export interface UpdateEvent {
  /** Time in milliseconds. */
  t: number;
  kind: 'info' | 'done' | 'fail' | 'manual';
  text: string;
  uid: string;
}

export interface UpdateSettings {
  auto: boolean;
  window: 'weekend' | 'flat';
}

export interface UpdateStatus {
  settings: UpdateSettings;
  /** One for each build seen on a chart. */
  items: unknown[];
  events: UpdateEvent[];
  /** Time of the last full run in milliseconds. */
  lastCheck: number;
  error: string;
  signedIn: boolean;
  busy: boolean;
}

export interface Session {
  customerId: string;
  token: string;
}
