import { app, BaseWindow } from 'electron';

const acts: (() => void)[] = [];

const listen = (window: BaseWindow): unknown =>
  window.on('session-end', () => {
    for (const act of acts) act();
  });

app.on('browser-window-created', (_event, window) => listen(window));

/** Windows ends programs with the session, tells nobody but their windows, and sends no event of quitting. */
export const onSessionEnd = (act: () => void): unknown => acts.push(act);

/** For a program without a window: one that is never shown listens until there is another. */
export function listenWithoutWindow(): void {
  // The stand-in for Electron has no such window.
  if (process.platform !== 'win32' || !BaseWindow) return;
  const listener = new BaseWindow({ show: false });
  listen(listener);
  // It would count as an open one when the other closes.
  app.once('browser-window-created', () => setImmediate(() => listener.destroy()));
}
