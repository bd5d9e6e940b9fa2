import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { PRODUCT } from '../../bridge/product';
import { makeTerminal, terminalsIn } from '../../tools/terminal/data_folder';
import { type Installation, install } from '../../tools/testing/host';

const MODULE = `let created = 0;
exports.createSeat = ({ api, dir, protect, terminals, device }) => {
  created += 1;
  const sealed = protect.enc('secret');
  const seal = [protect.ok(), sealed.includes('secret'), protect.dec(sealed)];
  return {
    status: async (credential, argument) =>
      ({ created, api, dir, seal, terminals: terminals().map(({ label }) => label), device, credential, argument }),
    login() { throw new Error('The broker is closed.'); },
  };
};`;

/** Over the stand-in, which seals without a keyring and loads both kinds of modules, as a present Electron does. */
function installWith(module: string): Installation {
  const installation = install({ platform: 'stand-in' });
  writeFileSync(join(installation.folder, 'build/app/qv_seat.js'), module);
  return installation;
}

test('the seat module is created once, with what it needs, and its failures are answers', async () => {
  const installation = installWith(MODULE);
  makeTerminal(terminalsIn(installation.home), 'Broker MT5');
  const page = await installation.start({ windowless: true }).page();
  const call = (name: string, argument?: unknown) =>
    page.evaluate(([given, value]) => window.qvSeat!.call(given as string, { token: 't' }, value), [name, argument]);

  assert.deepEqual(await call('createSeat'), { ok: false, error: 'unknown request' });
  assert.deepEqual(await call('login'), { ok: false, error: 'The broker is closed.' });
  assert.deepEqual(await call('status', 'given'), {
    created: 1,
    api: PRODUCT.buildService,
    dir: installation.userData,
    seal: [true, false, 'secret'],
    terminals: ['Broker MT5'],
    device: `${hostname().slice(0, 40)} (${process.platform})`,
    credential: { token: 't' },
    argument: 'given',
  });
});

test('the seat module may be an ES module, too', async () => {
  const installation = installWith('export const createSeat = () => ({ status: () => "found" });');
  const page = await installation.start({ windowless: true }).page();
  assert.equal(await page.evaluate(() => window.qvSeat!.call('status', { token: '' })), 'found');
});
