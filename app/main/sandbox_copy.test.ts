import assert from 'node:assert/strict';
import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { PRODUCT } from '../../bridge/product';
import { eventually, type Host, install } from '../../tools/testing/host';

const LIVE = `${PRODUCT.name} ${PRODUCT.pageVersion}`;
const SANDBOX = `${LIVE} — SANDBOX (Adv_Exp)`;

const title = async (host: Host) => (await host.state()).windows[0]?.title;

test('the sandbox copy opens on request alone, and its window keeps the mark', async () => {
  const installation = install();
  const titleWith = async (QV_SANDBOX: string) => {
    const host = installation.start({ env: { QV_SANDBOX }, windowless: true });
    const shown = await title(host);
    await host.end();
    return shown;
  };
  assert.equal(await titleWith('1'), LIVE, 'there is no copy yet');
  cpSync(join(installation.folder, 'build/app'), join(installation.folder, 'Adv_Exp'), { recursive: true });
  for (const off of [' 0 ', 'FALSE']) assert.equal(await titleWith(off), LIVE);

  const host = installation.start({ env: { QV_SANDBOX: 'yes' }, windowless: true });
  assert.equal(await title(host), SANDBOX);
  const page = await host.page();
  assert.match(page.url(), /Adv_Exp\/QV_Generator_Analyser\.html$/);
  await page.evaluate(`document.title = 'Trade Log'`);
  await eventually(async () => assert.equal(await title(host), 'Trade Log — SANDBOX (Adv_Exp)'));
});
