import { setTimeout as pause } from 'node:timers/promises';
import { app, type BrowserWindow, dialog } from 'electron';
import { PRODUCT } from '../bridge/product';
import { hooks } from './hooks';

interface Message {
  message: string;
  detail: string;
  /** The last one changes nothing. */
  buttons: string[];
  signal?: AbortSignal;
}

function shownWindow(): BrowserWindow | undefined {
  const { mainWindow } = hooks;
  return mainWindow && !mainWindow.isDestroyed() && mainWindow.isVisible() ? mainWindow : undefined;
}

/** Waits for a window in view; nothing when the question ends before. */
async function windowInView(signal?: AbortSignal): Promise<BrowserWindow | undefined> {
  while (!shownWindow() && !signal?.aborted) await pause(1000, undefined, { ref: false });
  return signal?.aborted ? undefined : shownWindow();
}

/**
 * Answers with the pressed button's place. The box stands on the window. Without one in view it waits for that, or it
 * stands alone until then: a window that opens would cover it.
 */
export async function ask({ message, detail, buttons, signal }: Message, waits: boolean): Promise<number> {
  const last = buttons.length - 1;
  const options = { type: 'warning', title: PRODUCT.name, message, detail, buttons } as const;
  const box = { ...options, defaultId: last, cancelId: last, noLink: true };
  if (!waits && !shownWindow()) {
    const alone = new AbortController();
    const ends = AbortSignal.any([alone.signal, ...(signal ? [signal] : [])]);
    void windowInView(ends).then(() => alone.abort());
    const { response } = await dialog.showMessageBox({ ...box, signal: ends });
    if (!ends.aborted) {
      alone.abort();
      return response;
    }
  }
  const window = await windowInView(signal);
  return window ? (await dialog.showMessageBox(window, { ...box, signal })).response : last;
}

const told = new Set<string>();

/** Says something that the trader has to know, once in each run of the program. */
export function tellOnce(message: string, detail: string): void {
  if (told.has(message)) return;
  told.add(message);
  void app.whenReady().then(() => ask({ message, detail, buttons: ['OK'] }, true));
}
