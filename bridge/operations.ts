import type {
  AddedTerminal,
  Alert,
  DataListing,
  DayList,
  DayLog,
  DownloadEnd,
  InstallResult,
  LogKind,
  LogLines,
  Session,
  TerminalList,
  TourStatus,
  TourVideo,
  UpdateEvent,
  UpdateSettings,
  UpdateStatus,
  WatchedTerminal,
  WatcherStatus,
  WatchSettings,
} from './records';
import type { Stored } from './stored';

type AnyFunction = (...args: any[]) => unknown;
interface Request<F extends AnyFunction> {
  kind: 'request';
  signature?: F;
}
interface Messages<Payload> {
  kind: 'messages';
  payload?: Payload;
}

/** The page asks, the host answers once. */
const request = <F extends AnyFunction>(): Request<F> => ({ kind: 'request' });
/** The host sends whenever it has something; the page has one subscriber. */
const messages = <Payload>(): Messages<Payload> => ({ kind: 'messages' });

/**
 * All that page and host can say to each other. The bridge script (`script.ts`), the names on the page's `window`
 * and the host's registration (`host.ts`) follow this table.
 */
export const BRIDGE = {
  /** Price files of the Data folder. */
  qvData: {
    list: request<(options?: { includePacked?: boolean }) => DataListing>(),
    /** As UTF-8 text. */
    read: request<(name: string) => string>(),
    readBuffer: request<(name: string) => Uint8Array>(),
  },
  /** The guided tours' videos. */
  qvTours: {
    status: request<(id: string) => TourStatus>(),
    ensure: request<(id: string) => TourVideo>(),
  },
  /** MetaTrader 5 terminals on this computer. */
  qvMt5: {
    terminals: request<() => TerminalList>(),
    install: request<(bundle: { terminalId: string; bundleB64: string }) => InstallResult>(),
    add: request<() => AddedTerminal>(),
    forget: request<(id: string) => TerminalList>(),
  },
  /** The terminals' logs, and alerts about them. */
  qvWatch: {
    start: request<(terminals: WatchedTerminal[]) => WatcherStatus>(),
    stop: request<() => WatcherStatus>(),
    status: request<() => WatcherStatus>(),
    settings: request<() => WatchSettings>(),
    saveSettings: request<(changes: WatchSettings) => WatchSettings>(),
    readDay: request<(terminal: WatchedTerminal, kind: LogKind, day: string) => DayLog>(),
    listDays: request<(terminal: WatchedTerminal) => DayList>(),
    notify: request<(alert: Alert) => boolean>(),
    onLines: messages<LogLines>(),
  },
  /** Updates of the builds that run on charts. */
  qvUpdate: {
    cred: request<(credential: { token: string }) => boolean>(),
    status: request<() => UpdateStatus>(),
    settings: request<(changes: Partial<UpdateSettings>) => UpdateStatus>(),
    hold: request<(uid: string, hold: boolean) => UpdateStatus>(),
    /**
     * Looks for newer releases of all builds. The one with this `uid` is updated even if automatic updates are off or
     * the trader holds its version.
     */
    check: request<(uid: string) => UpdateStatus>(),
    restart: request<(uid: string) => UpdateStatus>(),
    onEvent: messages<UpdateEvent>(),
  },
  /** The hosted trading seat: see seat.ts. Nothing answers where its module is missing. */
  qvSeat: {
    call: request<(name: string, credential?: { token: string }, argument?: unknown) => any>(),
  },
  /** The host's copy of what the page stores. */
  qvStorage: {
    keep: request<(changes: Stored) => void>(),
  },
  /** This computer. */
  qvComputer: {
    /** Bytes that nobody uses. */
    freeMemory: request<() => number>(),
    /** Answers once the user has opened the window: a page may be loaded without him, at login or after it had died. */
    openedByUser: request<() => void>(),
  },
  /** The window's keyboard. */
  qvKeyboard: {
    /** Gives the keyboard back to the page after a question: see page/base/questions.ts. */
    takeBack: request<() => void>(),
  },
  /** Files that the page saves. */
  qvDownloads: {
    /** Answers once the download of an address has ended. Ask before it starts. */
    end: request<(address: string) => DownloadEnd>(),
  },
  /** The signed-in session, kept encrypted by the system. */
  qvSession: {
    load: request<() => Session | null>(),
    /** False where the system cannot encrypt: the session then lasts as long as the page. */
    save: request<(session: Session) => boolean>(),
    clear: request<() => void>(),
  },
};

export type Bridge = typeof BRIDGE;
export type ObjectName = keyof Bridge;

type Requests<Name extends ObjectName> = {
  [Op in keyof Bridge[Name] as Bridge[Name][Op] extends Request<any> ? Op : never]: Bridge[Name][Op];
};

/** An object as the page finds it. */
export type PageObject<Name extends ObjectName> = {
  [Op in keyof Bridge[Name]]: Bridge[Name][Op] extends Request<infer F>
    ? (...args: Parameters<F>) => Promise<ReturnType<F>>
    : Bridge[Name][Op] extends Messages<infer Payload>
      ? (callback: (payload: Payload) => void) => void
      : never;
};

/** The host's side of an object: the same operations, at once or later. */
export type Handlers<Name extends ObjectName> = {
  [Op in keyof Requests<Name>]: Requests<Name>[Op] extends Request<infer F>
    ? (...args: Parameters<F>) => ReturnType<F> | Promise<ReturnType<F>>
    : never;
};

/** What one message of a subscription carries. */
export type Payload<Name extends ObjectName, Op extends keyof Bridge[Name]> =
  Bridge[Name][Op] extends Messages<infer P> ? P : never;

/** How bridge script and host carry a reply. The platform would put its own words in front of a thrown error's. */
export type Reply = { value: unknown } | { error: string };

export const channel = (name: ObjectName, operation: PropertyKey): string => `${name}.${String(operation)}`;
