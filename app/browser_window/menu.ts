import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { app } from './application';
import { BrowserWindow } from './window';

type Given = Electron.MenuItemConstructorOptions;
export interface Item extends Pick<Given, 'type' | 'role' | 'accelerator'> {
  label: string;
  checked: boolean;
  submenu?: Menu;
  click(): void;
}

function createItem({ label, type, role, accelerator, checked = false, submenu, click }: Given): Item {
  const item: Item = {
    label: label ?? role ?? '',
    type: type ?? (submenu ? 'submenu' : 'normal'),
    role,
    accelerator,
    checked,
    submenu: Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : undefined,
    click() {
      if (item.type === 'checkbox') item.checked = !item.checked;
      const [window] = BrowserWindow.getAllWindows();
      if (role === 'quit') app.quit();
      else if (role === 'reload' || role === 'forceReload') window?.webContents.reload();
      else click?.(item as any, window as any, {} as any);
    },
  };
  return item;
}

/** Nothing of menus and the tray icon is drawn. */
export class Menu {
  static application: Menu | null = null;
  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu;
  }
  static getApplicationMenu = () => Menu.application;
  static buildFromTemplate = (template: Given[]) => new Menu(template.map(createItem));

  constructor(readonly items: Item[] = []) {}
}

export class Tray extends EventEmitter {
  setToolTip(): void {}
  setContextMenu(): void {}
}

export const nativeImage = {
  createFromPath(path: string) {
    const image = { path, isEmpty: () => !existsSync(path), resize: () => image };
    return image;
  },
};
