import assert from 'node:assert/strict';
import { test } from 'node:test';
import { built, openSignedIn } from './testing/service';

const entry = (build_uid: string, created: string, more: object = {}) => ({
  build_uid,
  mode: 'engine',
  engine: 'v5',
  ea_name: `${build_uid}.zip`,
  created,
  ...more,
});

test('My builds names each build once, and fetches the same build again or nothing', async () => {
  const ledger = [
    entry('older', '2026-01-02T03:04:05.678Z'),
    entry('newer', '2026-02-02T03:04:05.678Z', { mode: 'custom', engine: '', slug: 'GOLDM5' }),
  ];
  const item = { uid: 'older', name: 'older.ex5', symbol: 'XAUUSD', terminal: 'MT5', engine: 'v5' };
  const lost = { ...item, uid: 'lost', name: 'lost_r184.ex5', engine: 'v9' };
  const items = [{ ...item, state: 'current' }, { ...item, symbol: '', name: 'older_r184.ex5', state: 'manual' }, lost];
  const sent: any[] = [];
  const answers = [
    (request: any) => built(request, { build_uid: 'another' }),
    () => undefined,
    () => ({ success: false, message: 'Revoked.' }),
    built,
    built,
  ];
  const page = await openSignedIn(
    (_path, request) => {
      sent.push(request);
      return answers.shift()!(request);
    },
    {
      storage: { ulvr_qvx_build_ledger: JSON.stringify(ledger), qv_terms_accepted_v1: '1' },
      before: `window.qvUpdate = { status: async () => ({ items: ${JSON.stringify(items)} }), cred: async () => {} };`,
    },
  );
  await page.evaluate(() => window.qvMyBuildsOpen());
  const rows = await page.locator('.build').allInnerTexts();
  assert.deepEqual(
    rows.map((text) => text.split(/\s*\n\s*/).filter(Boolean)),
    [
      ['newer (GOLDM5) Build UID newer', 'Custom Build · generated 2026-02-02', 'Custom builds: generate again'],
      ['older Build UID older', 'VRAX (v5) · generated 2026-01-02 · on MT5 · XAUUSD, MT5', 'Download again'],
      ['lost_r184 Build UID lost', 'v9 · on MT5 · XAUUSD', 'Download again'],
    ],
  );

  const again = page.locator('.build', { hasText: 'lost_r184' });
  for (const reason of [
    'The build server returned a different build. Nothing was installed.',
    'The build server could not be reached.',
    'Revoked.',
  ]) {
    await again.getByRole('button').click();
    await again.getByText(reason).waitFor();
  }
  const download = page.waitForEvent('download');
  await again.getByRole('button').click();
  assert.equal((await download).suggestedFilename(), 'lost_r184.zip');
  assert.equal(await page.locator('#myBuilds').isVisible(), false);
  const { mode, rebake_uid, filename } = sent.at(-1);
  assert.deepEqual([mode, rebake_uid, filename], ['engine', 'lost', 'lost_r184']);

  // Replaces the file of the chart that lacks the newest release, though it has another name on the other chart.
  await page.evaluate(() => window.qvMyBuildsOpen());
  const replaced = page.waitForEvent('download');
  await page.locator('.build', { hasText: 'VRAX' }).getByRole('button').click();
  assert.equal((await replaced).suggestedFilename(), 'older_r184.zip');

  await page.evaluate(() => {
    window.ULVR!.session = undefined;
    return window.qvMyBuildsOpen();
  });
  await again.getByRole('button').click();
  await page.getByText('Sign in to download it again').waitFor();
  assert.equal(sent.length, 5);
});
