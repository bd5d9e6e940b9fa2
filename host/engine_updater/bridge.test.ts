import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually, install } from '../../tools/testing/host';

const TOKEN = 'a token of twenty letters';
const UID = 'build-0001';

test('the page hands over its session and settings; they outlive a restart, and signing out takes the session away', async () => {
  const installation = install();
  const file = (name: string) => join(installation.userData, name);
  const first = installation.start();
  const page = await first.page();
  assert.equal(await page.evaluate(() => window.qvUpdate!.cred({ token: 'nineteen letters !!' })), false);
  assert.equal(await page.evaluate((token) => window.qvUpdate!.cred({ token }), TOKEN), true);
  await page.evaluate(() => window.qvUpdate!.settings({ auto: true, window: 'night' as 'flat' }));
  const { settings } = await page.evaluate((uid) => window.qvUpdate!.hold(uid, true), UID);
  assert.deepEqual(settings, { auto: true, window: 'weekend' });
  await eventually(() => assert.ok(existsSync(file('engine_updates.key'))));
  for (const name of ['engine_updates.key', 'engine_updates.json'])
    assert.ok(!readFileSync(file(name), 'latin1').includes(TOKEN), name);
  first.process.kill();
  await first.ended;

  const again = await installation.start().page();
  const status = () => again.evaluate(() => window.qvUpdate!.status());
  const { signedIn, settings: kept } = await status();
  assert.deepEqual([signedIn, kept], [true, settings]);
  assert.deepEqual(JSON.parse(readFileSync(file('engine_updates.json'), 'utf8')).hold, { [UID]: 1 });
  await again.evaluate(() => window.qvSession!.clear());
  assert.equal((await status()).signedIn, false);
  assert.ok(!existsSync(file('engine_updates.key')));
});
