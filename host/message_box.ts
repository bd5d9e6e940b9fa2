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

/**
 * Answers with the pressed button's place. The box stands on the window. Without one in view it waits for that, or it
 * stands alone until then: a window that opens would cover it.
 */
export async function ask({ message, detail, buttons, signal }: Message, waits: boolean): Promise<number> {
  const last = buttons.length - 1;
  const options = { type: 'warning', title: PRODUCT.name, message, detail, buttons } as const;
  const box = { ...options, defaultId: last, cancelId: last, noLink: true };
  while (!signal?.aborted) {
    const window = shownWindow();
    if (window) return (await dialog.showMessageBox(window, { ...box, signal })).response;
    if (waits) await pause(1000, undefined, { ref: false });
    else {
      const alone = new AbortController();
      const look = setInterval(() => (shownWindow() || signal?.aborted) && alone.abort(), 1000).unref();
      const asked = dialog.showMessageBox({ ...box, signal: alone.signal });
      const { response } = await asked.finally(() => clearInterval(look));
      // A box that is taken off the screen reports the last button, which nobody has pressed.
      if (response !== last || !alone.signal.aborted) return response;
    }
  }
  return last;
}

const told = new Set<string>();

/** Says something that the trader has to know, once in each run of the program. */
export function tellOnce(message: string, detail: string): void {
  if (told.has(message)) return;
  told.add(message);
  void app.whenReady().then(() => ask({ message, detail, buttons: ['OK'] }, true));
}
