import type { BrowserWindow, MenuItemConstructorOptions } from 'electron';

/**
 * What the host's blocks share. A block that failed has not published its names, so each `__qv` name is tested
 * before it is used.
 */
interface HostHooks {
  mainWindow: BrowserWindow | null;
  /** Set before any window is asked to close, whichever way the user quits. */
  quitting: boolean;
  /** Another instance runs: this one is ending and must not do anything more. */
  secondStart: boolean;
  /** Says something that the trader has to know, once in each run. */
  __qvTell?: (message: string, detail: string) => void;
  /** Brings the window forward, and makes one when there is none. */
  __qvShowWindow?: () => void;
  /** Started with the computer: no window until the user asks for one. */
  __qvAgentStart?: boolean;
  /** Whether the process outlives its last window. */
  __qvKeepAlive?: () => boolean;
  /** Sets the start-with-the-computer entry; `isChosen` when the trader has just switched that start on. */
  __qvLoginSync?: (isChosen: boolean) => void;
  /** What background start adds to the tray menu. */
  __qvTrayItems?: () => MenuItemConstructorOptions[];
  /** Makes the tray icon, once. */
  __qvTrayEnsure?: () => void;
  /** Whether logs are being watched. The page makes the alerts, so its window must live on then. */
  __qvWatching?: () => boolean;
}

export const hooks: HostHooks = { mainWindow: null, quitting: false, secondStart: false };
