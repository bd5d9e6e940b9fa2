import type { UpdateSettings } from '../../bridge/records';
import type { Input } from '../chart_file/chart_file';

/**
 * What the updater keeps from one start to the next. Times that count in seconds say so, all others are milliseconds
 * since 1970 UTC.
 */
export interface Store {
  settings: UpdateSettings;
  /** Builds that the trader keeps at their version. */
  hold: Record<string, 1>;
  builds: Record<string, BuildRecord>;
  /** Terminals that were closed for an update and have not been seen running again. */
  closed: Record<string, ClosedTerminal>;
}

interface ClosedTerminal {
  at: number;
  /** How far the terminal's Journal was written when it had closed. */
  journal: LogMark;
}

export interface BuildRecord {
  engine?: string;
  /** The copies that the updater has installed, by name. */
  copies: Record<string, Copy>;
  pending: Pending | null;
  /** The copy that runs since the last update. */
  current?: string;
  /** The replaced copy, until it is removed. */
  previous?: { name: string; removeAfter: number; term: string; rel?: string[] } | null;
  /** The oldest first. */
  history: Update[];
  /** The update that did not complete. It is not tried again by itself. */
  failed?: Attempt | null;
  lastError?: Attempt | null;
}

export interface Update {
  at: number;
  from: string;
  to: string;
  release: string;
  /** When the terminal had last saved the chart before this update. */
  savedAt?: number;
  /** How far the terminal's logs were written when the newer copy ran. */
  journal?: LogMark;
  experts?: LogMark;
}

interface Attempt {
  release: string;
  at: number;
  note: string;
}

export interface Copy {
  /** When the build service was asked for it, in seconds. */
  at: number;
  release: string;
  /** Applies update orders by itself. */
  capable: boolean;
  /** The release's standard preset. */
  std: string | null;
  /** As they stand in its chart template. */
  inputs: Input[];
  /** The inputs that this build has. */
  names?: string[];
}

/** How many bytes a terminal's last day logs had at a moment, by day. Unlike times, it holds when clocks are set. */
export type LogMark = Record<string, number>;

export interface Pending {
  from: string;
  to: string;
  /** The file's name. */
  template: string;
  release: string;
  term: string;
  symbol: string;
  /** The folders from "Experts" down to that of both copies. */
  rel: string[];
  /** Inputs of the chart that the newer build lacks. */
  dropped: string[];
  /** The chart follows the releases' standard values. */
  follow: boolean;
  preparedAt: number;
  orderedAt: number;
  ackAt: number;
  state: 'prepared' | 'ordered' | 'applied' | 'manual' | 'failed';
  /** The running copy applies update orders by itself. */
  capable?: boolean;
  note?: string;
  /** In seconds; 0 stands for none. */
  deadline?: number;
  /** The engine waits for its positions to close. */
  waiting?: boolean;
  /** The terminal has started since the newer copy is there. */
  loaded?: boolean;
  /** The running engine was started again since its terminal saved the inputs: they are in no file. */
  unsaved?: boolean;
  /** The terminal with a log that cannot be read, for which the update waits. */
  unread?: string;
  /** What to do about an engine whose inputs and manifest name different builds, for which the update waits. */
  disputed?: string;
  /** When the terminal had saved the inputs that the newer copy takes. */
  savedAt?: number;
  /** The trader has not asked for this update with a click, so switching automatic updates off stops it. */
  byItself?: boolean;
  /** The trader has clicked although he holds the build's version. */
  despiteHold?: boolean;
  /** Whether the trader was told that the update has failed. */
  told?: boolean;
  /** How far the terminal's Journal was written when the newer copy was there. */
  journal?: LogMark;
  /** The same for the Experts log. */
  experts?: LogMark;
}

/** Whether the trader has taken back what allowed the update: he holds the version, or nothing begins by itself now. */
export const isStopped = (
  { settings, hold }: Pick<Store, 'settings' | 'hold'>,
  uid: string,
  { byItself, despiteHold }: Pending,
): boolean => (uid in hold && !despiteHold) || (!!byItself && !settings.auto);
