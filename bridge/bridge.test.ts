import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually, install, PLATFORMS, type Platform } from '../tools/testing/host';

/** Electron itself refuses records that are nested some hundred deep. */
const DEPTH = { Electron: 50, 'stand-in': 1000 };

async function sendUnasked(platform: Platform): Promise<void> {
  const installation = install({ platform });
  await installation.buildHost({
    feature: `
      import { send } from '../../bridge/host';
      import { hooks } from '../../host/hooks';
      const nested = JSON.parse('['.repeat(${DEPTH[platform]}) + ']'.repeat(${DEPTH[platform]}));
      process.once('message', () => {
        for (const lines of [['1'], ['2'], ['3', nested]])
          send(hooks.mainWindow.webContents, 'qvWatch', 'onLines', { lines });
      });`,
  });
  const host = installation.start({ windowless: true });
  const page = await host.page();
  await page.evaluate(() => {
    const seen: string[] = [];
    Object.assign(window, { seen });
    window.qvWatch!.onLines(() => seen.push('earlier subscriber'));
    window.qvWatch!.onLines(({ lines }) => {
      seen.push(lines[0]!);
      if (lines[0] === '2') throw new Error('bad line');
    });
  });
  await host.state();
  await eventually(async () => assert.deepEqual(await page.evaluate('seen'), ['1', '2', '3']));
  await assert.rejects(page.evaluate(`qvSeat.call('status')`), /No handler registered/);
}
for (const platform of PLATFORMS)
  test(`${platform}: what the host sends unasked reaches the latest subscriber, also after that one has thrown`, () =>
    sendUnasked(platform));

test('a document that is not the page gets no answer, even when it stands in the window', async () => {
  const installation = install();
  const foreign = join(installation.folder, 'foreign.html');
  writeFileSync(foreign, '<title>Not ours</title>');
  await installation.buildHost({
    feature: `
      import { hooks } from '../../host/hooks';
      process.once('message', () => void hooks.mainWindow.loadFile(${JSON.stringify(foreign)}));`,
  });
  const host = installation.start({ windowless: true });
  const page = await host.page();
  await Promise.all([page.waitForURL('**/foreign.html'), host.state()]);
  await assert.rejects(page.evaluate(`qvData.list()`), /refused/);
});
