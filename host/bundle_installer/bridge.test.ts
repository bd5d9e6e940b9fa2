import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { makeTerminal, terminalsIn } from '../../tools/terminal/data_folder';
import { install } from '../../tools/testing/host';
import { zip } from '../../tools/zip';

test('the page lists, adds and forgets terminals, and installs a build into one of them', async () => {
  const installation = install();
  const { home, userData } = installation;
  const found = makeTerminal(terminalsIn(home), 'Broker MT5');
  const apart = makeTerminal(join(home, 'disk'), '', 'My MT5');
  const host = installation.start({ windowless: true });
  const page = await host.page();
  const list = async () => {
    const reply = await page.evaluate(() => window.qvMt5!.terminals());
    assert.ok(reply.ok);
    assert.equal(reply.platform, process.platform);
    return reply.terminals.map(({ label, manual }) => [label, manual]);
  };
  const add = async (answer: string | null) => {
    await host.state({ answer });
    return page.evaluate(() => window.qvMt5!.add());
  };
  const added = async (folder: string) => {
    const reply = await add(folder);
    assert.ok(reply.ok);
    return reply.terminals.find(({ id }) => id === reply.added);
  };

  assert.deepEqual(await list(), [['Broker MT5', false]]);
  assert.deepEqual(await add(null), { ok: false, canceled: true });
  assert.match(JSON.stringify(await add(home)), /That folder has no MQL5.*Pick the folder/);
  assert.equal((await added(join(found, 'MQL5')))?.label, 'Broker MT5');
  assert.equal(existsSync(join(userData, 'mt5_terminals.json')), false, 'a terminal that is found needs no keeping');

  // Nothing can be written in the place of the store's new file.
  const blocked = join(userData, 'mt5_terminals.json.part');
  mkdirSync(blocked);
  assert.match(JSON.stringify(await add(apart)), /"ok":false,"error":".*mt5_terminals/);
  rmSync(blocked, { recursive: true });
  const mine = await added(join(apart, 'MQL5/Experts'));
  assert.equal(mine?.label, 'My MT5');
  assert.deepEqual(JSON.parse(readFileSync(join(userData, 'mt5_terminals.json'), 'utf8')), [apart]);

  const bundleB64 = zip({ 'X.ex5': 'engine', 'X.set': 'InpRisk=1' }).toString('base64');
  const installInto = (terminalId: string) =>
    page.evaluate((request) => window.qvMt5!.install(request), { terminalId, bundleB64 });
  const result = await installInto(mine!.id);
  assert.ok(result.ok, JSON.stringify(result));
  assert.equal(readFileSync(join(apart, 'MQL5/Experts/QV-Roruduzev/X.ex5'), 'utf8'), 'engine');
  assert.deepEqual(await page.evaluate((id) => window.qvMt5!.forget(id).then(({ ok }) => ok), mine!.id), true);
  assert.deepEqual(await list(), [['Broker MT5', false]]);
  assert.deepEqual(await installInto(mine!.id), { ok: false, error: 'terminal not found' });
});
