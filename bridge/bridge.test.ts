import assert from 'node:assert/strict';
import { test } from 'node:test';
import { install } from '../tools/testing/host';

test('what the host sends unasked reaches the latest subscriber, also after that one has thrown', async () => {
  const installation = install();
  await installation.extend(`
    import { answer, send } from '../../bridge/host';
    import { hooks } from './hooks';
    answer('qvWatch', {
      stop() {
        for (const lines of [['1'], ['2'], ['3']]) send(hooks.mainWindow.webContents, 'qvWatch', 'onLines', { lines });
      },
    });`);
  const page = await installation.start().page();
  const seen = await page.evaluate(async () => {
    const seen: string[] = [];
    window.qvWatch!.onLines(() => seen.push('earlier subscriber'));
    window.qvWatch!.onLines(({ lines }) => {
      seen.push(lines[0]!);
      if (lines[0] === '2') throw new Error('bad line');
    });
    await window.qvWatch!.stop();
    return seen;
  });
  assert.deepEqual(seen, ['1', '2', '3']);
  await assert.rejects(page.evaluate(`qvSeat.call('status')`), /No handler registered/);
});
