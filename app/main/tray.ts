import { join } from 'node:path';
import { app, Menu, nativeImage, Tray } from 'electron';
import { TRAY_MENU } from '../../bridge/host_captions';
import { hooks } from '../../host/hooks';
import { APP_NAME } from './about';
import { currentWindow, showWindow } from './window';

let tray: Tray | undefined;

function createTray(): Tray {
  const image = nativeImage.createFromPath(join(__dirname, 'assets/icon.png'));
  const icon = new Tray(image.isEmpty() ? image : image.resize({ width: 18, height: 18 }));
  icon.setToolTip(`${APP_NAME} is running in the background`);
  icon.setContextMenu(
    Menu.buildFromTemplate([
      { label: TRAY_MENU.open, click: showWindow },
      ...(hooks.__qvTrayItems?.() ?? []),
      { type: 'separator' },
      { label: TRAY_MENU.quit, click: () => app.quit() },
    ]),
  );
  icon.on('click', () => {
    if (currentWindow()) showWindow();
  });
  return icon;
}

/** At most one icon; after a failure the next request tries again. */
export function _wTrayEnsure(): void {
  if (tray) return;
  try {
    tray = createTray();
  } catch (error) {
    console.error('[tray] no icon:', error);
  }
}
