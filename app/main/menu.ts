import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import { FILE_MENU, HELP_MENU } from '../../bridge/host_captions';
import { PRODUCT } from '../../bridge/product';
import { hooks } from '../../host/hooks';
import { APP_NAME, APP_VERSION, HTML_VERSION, QV_DEVTOOLS_ON } from './about';
import { openOutside } from './links';
import { showWindow } from './window';

const mac = process.platform === 'darwin';
const separator: MenuItemConstructorOptions = { type: 'separator' };
const roles = (...names: MenuItemConstructorOptions['role'][]): MenuItemConstructorOptions[] =>
  names.map((role) => ({ role }));

/** More keys for zooming than the menu shows. On many keyboards, "+" needs the Shift key, and people press "=". */
const zoomKeys: MenuItemConstructorOptions[] = (
  [
    ['zoomIn', '='],
    ['zoomIn', 'numadd'],
    ['zoomOut', 'numsub'],
    ['resetZoom', 'num0'],
  ] as const
).map(([role, key]) => ({ role, accelerator: `CmdOrCtrl+${key}`, visible: false }));

/** Asks whether to reset the Custom Build forms. They are shown first: a source or preset in view is the last EA's. */
function newExpert(): void {
  showWindow();
  hooks.mainWindow?.webContents
    .executeJavaScript(`hmNav('custom'); window.resetAllConfig?.(); undefined`)
    .catch((error) => console.error('[menu] New EA failed', error));
}

const applicationMenu: MenuItemConstructorOptions = {
  label: APP_NAME,
  submenu: [
    ...roles('about'),
    separator,
    ...roles('services'),
    separator,
    ...roles('hide', 'hideOthers', 'unhide'),
    separator,
    ...roles('quit'),
  ],
};

const menus: MenuItemConstructorOptions[] = [
  {
    label: FILE_MENU.title,
    submenu: [
      { label: 'New EA', accelerator: 'CmdOrCtrl+N', click: newExpert },
      separator,
      { label: FILE_MENU.exit, accelerator: mac ? 'Cmd+Q' : 'Alt+F4', click: () => app.quit() },
    ],
  },
  {
    label: 'Edit',
    submenu: [
      ...roles('undo', 'redo'),
      separator,
      ...roles('cut', 'copy', 'paste'),
      ...(mac ? roles('pasteAndMatchStyle') : []),
      ...roles('delete'),
      separator,
      ...roles('selectAll'),
    ],
  },
  {
    label: 'View',
    submenu: [
      ...roles('reload', 'forceReload'),
      ...(QV_DEVTOOLS_ON ? roles('toggleDevTools') : []),
      separator,
      ...roles('resetZoom', 'zoomIn', 'zoomOut'),
      ...zoomKeys,
      separator,
      ...roles('togglefullscreen'),
    ],
  },
  {
    label: HELP_MENU.title,
    submenu: [
      { label: HELP_MENU.documentation, click: () => openOutside(PRODUCT.documentation) },
      { label: HELP_MENU.support, click: () => openOutside(`mailto:${PRODUCT.supportMail}`) },
    ],
  },
];

export function createMenu(): void {
  app.setAboutPanelOptions({ applicationName: APP_NAME, applicationVersion: APP_VERSION, version: HTML_VERSION });
  Menu.setApplicationMenu(Menu.buildFromTemplate(mac ? [applicationMenu, ...menus] : menus));
}
