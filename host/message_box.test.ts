import assert from 'node:assert/strict';
import { test } from 'node:test';
import { eventually, install } from '../tools/testing/host';

test('a question that stands alone moves to the window that opens, which would cover it', async () => {
  const installation = install();
  await installation.buildHost({
    feature: `
      import { app, dialog, shell } from 'electron';
      import { ask } from '../../host/message_box';
      dialog.showMessageBox = (...given) => new Promise((answer) => {
        const { signal, cancelId } = given.at(-1);
        void shell.openExternal(given.length > 1 ? 'on the window' : 'alone');
        signal?.addEventListener('abort', () => answer({ response: cancelId }));
      });
      void app.whenReady().then(() => ask({ message: 'Restart?', detail: '', buttons: ['Now', 'Later'] }, false));`,
  });
  // Starts with the computer, and so without a window.
  const host = installation.start({ args: ['--qv-agent'], env: { QV_AGENT_TEST: '1' } });
  const expectShown = (boxes: string[]) => eventually(async () => assert.deepEqual((await host.state()).opened, boxes));
  await expectShown(['alone']);
  await host.state({ click: ['tray', 'Open QV-Roruduzev'] });
  await expectShown(['alone', 'on the window']);
});
