import { app } from './application';
import { answers, notifications, opened, questions } from './desktop';
import { Menu, trays } from './menu';
import { BrowserWindow } from './window';

/**
 * What a test may ask for: the answer to a coming dialog, a click through a menu's labels (after "tray" those of the
 * tray icon), a click on that icon or on the latest notification.
 */
export type TestRequest = { answer?: unknown; click?: string[]; tray?: true; notification?: true };

function clickItem(labels: string[]): void {
  const inTray = labels[0] === 'tray';
  let items = (inTray ? trays[0]?.menu : Menu.application)?.items;
  const path = labels.slice(inTray ? 1 : 0).map((label) => {
    const item = items?.find((candidate) => candidate.label === label);
    if (!item) throw new Error(`no item "${label}" among ${items?.map((candidate) => candidate.label)}`);
    items = item.submenu?.items;
    return item;
  });
  path.at(-1)?.click();
}

const state = () => ({
  trays: trays.map(({ toolTip, menu }) => ({ toolTip, menu })),
  menu: Menu.application,
  notifications: notifications.map(({ options }) => options),
  questions,
  opened,
  loginItem: app.loginItem,
  windows: BrowserWindow.getAllWindows().map((window) => ({
    title: window.getTitle(),
    visible: window.isVisible(),
    minimized: window.isMinimized(),
  })),
});
export type TestState = ReturnType<typeof state>;

/** A test that starts the host with Node's `fork()` reads and clicks what no browser shows. */
export function listenToTest(): void {
  process.on('message', async (request: TestRequest) => {
    await app.whenReady();
    if ('answer' in request) answers.push(request.answer);
    if (request.tray) trays[0]?.emit('click');
    if (request.notification) notifications.at(-1)?.emit('click');
    if (request.click) clickItem(request.click);
    process.send?.(JSON.parse(JSON.stringify(state())));
  });
  // A test that breaks off leaves no browser behind.
  process.on('disconnect', () => app.end());
}
