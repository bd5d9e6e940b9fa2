import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { startService } from '../../tools/service/service';
import { makeTerminal, terminalsIn } from '../../tools/terminal/data_folder';
import { createTerminal } from '../../tools/terminal/terminal';
import { eventually, install } from '../../tools/testing/host';

const TOKEN = 'a token of twenty letters';
const UID = 'build-0001';

test('the page hands over its session and settings; they outlive a restart, and signing out takes the session away', async () => {
  // Which can seal the session also where no keyring is.
  const installation = install({ platform: 'stand-in' });
  const file = (name: string) => join(installation.userData, name);
  const first = installation.start({ windowless: true });
  const page = await first.page();
  assert.equal(await page.evaluate(() => window.qvUpdate!.cred({ token: 'nineteen letters !!' })), false);
  assert.equal(await page.evaluate((token) => window.qvUpdate!.cred({ token }), TOKEN), true);
  await page.evaluate(() => window.qvUpdate!.settings({ auto: true, window: 'night' as 'flat' }));
  const { settings } = await page.evaluate((uid) => window.qvUpdate!.hold(uid, true), UID);
  assert.deepEqual(settings, { auto: true, window: 'weekend' });
  await eventually(() => assert.ok(existsSync(file('engine_updates.key'))));
  for (const name of ['engine_updates.key', 'engine_updates.json'])
    assert.ok(!readFileSync(file(name), 'latin1').includes(TOKEN), name);
  await first.end();

  const again = await installation.start({ windowless: true }).page();
  const status = () => again.evaluate(() => window.qvUpdate!.status());
  const { signedIn, settings: kept } = await status();
  assert.deepEqual([signedIn, kept], [true, settings]);
  assert.deepEqual(JSON.parse(readFileSync(file('engine_updates.json'), 'utf8')).hold, { [UID]: 1 });
  await again.evaluate(() => window.qvSession!.clear());
  assert.equal((await status()).signedIn, false);
  assert.ok(!existsSync(file('engine_updates.key')));
});

test('a build of the service is installed, runs, and gets its newer release beside it; a click on a notification opens the window', async () => {
  const service = await startService();
  after(() => service.close());
  const ask = async (route: string, body: object): Promise<any> => {
    const text = JSON.stringify({ session_token: TOKEN, ...body });
    return (await fetch(service.url + route, { method: 'POST', body: text })).json();
  };
  const installation = install();
  await installation.buildHost({ service: service.url });
  const terminal = createTerminal(makeTerminal(terminalsIn(installation.home), 'Broker MT5'));
  const host = installation.start({ windowless: true });
  const page = await host.page();

  const setText = 'InpRisk=0.5\n';
  const { bundle, build_uid: uid } = await ask('/compile', {
    mode: 'engine',
    engine: 'v5',
    setText,
    filename: 'Robot',
  });
  const list = await page.evaluate(() => window.qvMt5!.terminals());
  assert.ok(list.ok);
  const request = { terminalId: list.terminals[0]!.id, bundleB64: bundle };
  await page.evaluate((given) => window.qvMt5!.install(given), request);
  terminal.attach('Robot', [['InpBuildUID', uid]]);
  terminal.start();

  await ask('/dev/publish', { engine: 'v5' });
  await page.evaluate((token) => {
    window.qvUpdate!.onEvent(({ text }) => document.body.append(text));
    return window.qvUpdate!.cred({ token });
  }, TOKEN);
  const item = async () => (await page.evaluate(() => window.qvUpdate!.status())).items[0];
  await eventually(async () => assert.equal((await item())?.state, 'available'));

  const update = () => page.evaluate((wanted) => window.qvUpdate!.check(wanted), uid);
  await ask('/dev/next', { path: '/compile', special: { status: 500 } });
  assert.equal((await update()).items[0]!.state, 'error');
  assert.match((await host.state()).notifications.at(-1)!.body!, /^Engine update for Robot could not be fetched/);
  const expectVisible = (visible: boolean) =>
    eventually(async () => assert.equal((await host.state()).windows[0]?.visible, visible));
  await page.evaluate(() => window.qvWatch!.start([]));
  await host.closeWindow();
  await expectVisible(false);
  await host.state({ notification: true });
  await expectVisible(true);

  const { items } = await update();
  assert.deepEqual([items[0]!.state, items[0]!.to, items[0]!.latest], ['prepared', 'Robot_r185', '1.85']);
  assert.ok(existsSync(join(terminal.folder, 'MQL5/Experts/QV-Roruduzev/Robot_r185.ex5')));
  await page.waitForSelector('text=Release 1.85 is installed for Robot on XAUUSD');
});
