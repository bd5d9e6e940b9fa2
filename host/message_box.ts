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

/** Answers with the pressed button's place. `waits` for a window in view, on which the box then stands. */
export async function ask({ message, detail, buttons, signal }: Message, waits: boolean): Promise<number> {
  const last = buttons.length - 1;
  while (waits && !shownWindow()) {
    if (signal?.aborted) return last;
    await pause(1000, undefined, { ref: false });
  }
  const options = { type: 'warning', title: PRODUCT.name, message, detail, buttons, signal } as const;
  const box = { ...options, defaultId: last, cancelId: last, noLink: true };
  const window = shownWindow();
  const { response } = await (window ? dialog.showMessageBox(window, box) : dialog.showMessageBox(box));
  return response;
}

const told = new Set<string>();

/** Says something that the trader has to know, once in each run of the program. */
export function tellOnce(message: string, detail: string): void {
  if (told.has(message)) return;
  told.add(message);
  void app.whenReady().then(() => ask({ message, detail, buttons: ['OK'] }, true));
}
