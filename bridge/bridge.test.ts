import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { install } from '../tools/testing/host';

test('what the host sends unasked reaches the latest subscriber, also after that one has thrown', async () => {
  const installation = install();
  await installation.extend(`
    import { answer, send } from '../../bridge/host';
    import { hooks } from '../../host/hooks';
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

test('a document that is not the page gets no answer, even when it stands in the window', async () => {
  const installation = install();
  const foreign = join(installation.folder, 'foreign.html');
  writeFileSync(foreign, '<title>Not ours</title>');
  await installation.extend(`
    import { answer } from '../../bridge/host';
    import { hooks } from '../../host/hooks';
    answer('qvWatch', { stop: () => void hooks.mainWindow.loadFile(${JSON.stringify(foreign)}) });`);
  const page = await installation.start().page();
  // The request itself replaces the page, so its answer may find nobody there.
  await Promise.all([page.waitForURL('**/foreign.html'), page.evaluate(() => window.qvWatch!.stop()).catch(() => {})]);
  await assert.rejects(page.evaluate(`qvData.list()`), /refused/);
});
