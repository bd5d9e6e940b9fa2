import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage, toast } from '../../../tools/testing/browser';
import { trades } from '../../report_analysis/testing/sample_trades';

const line = (time: string, message: string) => `AB\t0\t${time}.000\tGold (XAUUSD,M5)\t${message}`;
const LOG = [
  line('00:30:00', 'loaded successfully'),
  line('10:00:00', '[SPG] <b>spread</b> 63'),
  line('10:00:01', 'PF [<i>S1</i>] BUY 0.10 lots'),
].join('\r\n');

const file = (name: string, buffer: Buffer) => ({ name, mimeType: 'text/plain', buffer });
const choose = (page: Page, ...files: ReturnType<typeof file>[]) => page.locator('#ilg-file').setInputFiles(files);

async function open() {
  const page = await reopenPage();
  await page.evaluate(() => {
    window.go('analyser');
    window.showPage('anl-page-ilogs');
  });
  return page;
}

const fact = (page: Page, name: string) =>
  page
    .locator('#ilg-results .facts > div')
    .filter({ has: page.getByText(name, { exact: true }) })
    .locator('dd');

test('several logs in any encoding are read as one, and their text stays text', async () => {
  const page = await open();
  const utf16 = Buffer.from(`\uFEFF${LOG}`, 'utf16le');
  await choose(
    page,
    file('20260105.log', Buffer.from(LOG)),
    file('20260106.log', utf16),
    file('<b>.log', utf16.subarray(2)),
  );
  await toast(page, '✅ <b>.log: 2 lines recognised');
  assert.equal(await fact(page, 'Lines').innerText(), '9 read, 6 recognised, 3 other');
  assert.equal(await fact(page, 'Files').innerText(), '20260105.log, 20260106.log, <b>.log');
  assert.equal(await fact(page, 'Covers').innerText(), '2026.01.05 00:30 → 2026.01.06 10:00 (33.5 h)');
  await page.locator('.log-kind').getByText('Book opened a trade — <i>S1</i> BUY').waitFor();
  await page.getByTitle('10:00 — entries 3, gates 0, brakes 0, execution 0').waitFor();

  await page.getByRole('button', { name: 'Other' }).click();
  assert.deepEqual(await page.locator('.log-lines td').allInnerTexts(), [
    '2026.01.05 10:00',
    '× 3',
    '[SPG] <b>spread</b> 63',
  ]);

  await page.getByText('Load the matching backtest report').waitFor();
  await page.evaluate(() => {
    Object.assign(window.SA, { trades: [{ entry_time: '2026.01.05 10:00:01' }] });
    window.showPage('anl-page-upload');
    window.showPage('anl-page-ilogs');
  });
  await page.getByText('2026.01.05 10:00 → 2026.01.06 10:00 (24 h, no trade)').waitFor();

  // The terminal has written on.
  await choose(page, file('20260106.log', Buffer.from(`${LOG}\r\n${line('11:00:00', 'PF [S1] SELL 0.10 lots')}`)));
  await toast(page, '✅ 20260106.log: 3 lines recognised');
  assert.equal(await fact(page, 'Lines').innerText(), '10 read, 7 recognised, 3 other');
  assert.equal(await fact(page, 'Files').innerText(), '20260105.log, 20260106.log, <b>.log');
});

test('pasted lines are read, and what is no log is named', async () => {
  const page = await open();
  await page.getByText('Intelligence Logs — what').click();
  const box = page.getByLabel('Copied lines');
  const read = page.getByRole('button', { name: 'Read lines' });
  await box.fill(LOG);
  await read.click();
  await toast(page, '✅ 2 lines recognised');
  assert.equal(await box.inputValue(), '');
  await box.fill('a letter');
  await read.click();
  await toast(page, 'no engine or tester lines recognised in the pasted text');
  await choose(page, file('letter.txt', Buffer.from('a letter')));
  await toast(page, 'letter.txt: no engine or tester lines recognised');
  assert.equal(await fact(page, 'Lines').innerText(), '5 read, 2 recognised, 3 other');

  // A folder cannot be read, and the next file is.
  await page.evaluate((text) => {
    const gone = Object.assign(new File(['x'], 'gone.log'), {
      slice: () => ({ arrayBuffer: () => Promise.reject(new DOMException('gone', 'NotFoundError')) }),
    });
    const drop = new DragEvent('drop', { cancelable: true });
    Object.defineProperty(drop, 'dataTransfer', {
      value: { types: ['Files'], files: [gone, new File([text], 'next.log')] },
    });
    document.getElementById('ilg-drop')!.dispatchEvent(drop);
  }, LOG);
  await toast(page, '✅ next.log: 2 lines recognised');
  assert.deepEqual(await page.locator('#ilg-results .notice').allInnerTexts(), [
    'no engine or tester lines recognised in the pasted text',
    'letter.txt: no engine or tester lines recognised',
    'Could not read gone.log',
  ]);
  assert.equal(await fact(page, 'Lines').innerText(), '8 read, 4 recognised, 4 other');
});

test('"Clear" empties the page at once, also while a file is being read', async () => {
  const page = await open();
  // Made in the page: 30 MB through the browser's connection take long.
  await page.evaluate((log) => {
    const files = new DataTransfer();
    files.items.add(new File([`${log}\n`.repeat(200_000)], 'long.log'));
    files.items.add(new File([log], 'next.log'));
    const input = document.querySelector<HTMLInputElement>('#ilg-file')!;
    input.files = files.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }, LOG);
  await page.getByText('lines so far').waitFor();
  await page.getByRole('button', { name: 'Clear' }).click();
  await page.getByText('Nothing loaded yet.').waitFor();
  await choose(page, file('short.log', Buffer.from(LOG)));
  await toast(page, '✅ short.log: 2 lines recognised');
  assert.equal(await fact(page, 'Files').innerText(), 'short.log');
});

/** A report with one trade comes on display, or none. */
const showReport = (page: Page, list: Parameters<typeof trades>[0]) =>
  page.evaluate((loaded) => {
    Object.assign(window.SA, { trades: loaded, summary: {}, settings: {} });
    window.anlFinalizeLoad('report', false);
  }, trades(list));

test('a decision log gives its cards and its signals to whoever asks, until "Clear"', async () => {
  const page = await open();
  const rows = [
    'ts,engine,symbol,book,tf,cycle_id,signal_id,side,decision,blocked_by,ticket,confidence,price,spread_pts,reason,regime ',
    '2026.01.05 10:00:00,Gold,XAUUSD,S1,M5,1,1,BUY,SECOND_ENTRY_GATE,<i>gate</i>,,0.7,2650,21,,trend',
    '2026.01.05 10:30:00,Gold,XAUUSD,S1,M5,3,1,BUY,OPENED,,55,,2650,21,,trend',
    '2026.01.05 10:30:00,Gold,<b>two</b>',
  ];
  await choose(page, file('decisions.csv', Buffer.from(rows.join('\r\n'))));
  await toast(page, '✅ decisions.csv: 2 lines recognised');
  assert.equal(await fact(page, 'Files').innerText(), 'decisions.csv — 1 rows not in the contract');
  await fact(page, 'Outcomes').getByText('1 unmatched — load the matching report').waitFor();
  await showReport(page, [{ entry_time: '2026.01.05 10:30:10', pnl: -12.4 }]);
  await fact(page, 'Outcomes').getByText('1 by time').waitFor();
  assert.equal(
    await fact(page, 'Outcomes').innerText(),
    '1 of 1 opened signals matched to a trade (0 by ticket, 1 by time)',
  );
  assert.equal(
    (await page.locator('.log-gates li').innerText()).replace(/\s+/g, ' '),
    '<i>gate</i> second entry gate 1 (50% of candidates) next trade 1×, -$12',
  );
  const outcomes = () => page.evaluate(() => [window.ILogs.ready, window.ILogs.data?.signalOutcomes] as const);
  assert.deepEqual(await outcomes(), [true, [{ cycle_id: 3, signal_id: 1, pnl: -12.4, joined: 'proxy' }]]);

  // The engine has written on, and the file was copied.
  const next = '2026.01.05 11:00:00,Gold,XAUUSD,S1,M5,4,1,BUY,NONE,,,,2650,21,,trend';
  await choose(page, file('decisions (1).csv', Buffer.from([...rows, next].join('\r\n'))));
  await toast(page, '✅ decisions (1).csv: 3 lines recognised');
  assert.equal(await fact(page, 'Files').innerText(), 'decisions.csv — 1 rows not in the contract');
  assert.equal((await outcomes())[1]!.length, 1);

  await showReport(page, []);
  await fact(page, 'Outcomes').getByText('1 unmatched').waitFor();
  assert.deepEqual(await outcomes(), [true, []]);
  await page.getByRole('button', { name: 'Clear' }).click();
  assert.deepEqual(await outcomes(), [false, undefined]);
  assert.equal(await page.locator('#ilg-results').innerText(), '');
});
