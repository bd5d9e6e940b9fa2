import { answer } from '../../bridge/host';
import { hooks } from '../../host/hooks';

export function qvRegisterKeyboardIpc(): void {
  answer('qvKeyboard', {
    takeBack() {
      hooks.mainWindow?.blur();
      hooks.mainWindow?.focus();
    },
  });
}
