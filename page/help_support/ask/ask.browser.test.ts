import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { PRODUCT } from '../../../bridge/product';
import { type Special, startService } from '../../../tools/service/service';
import { openPage, reopenPage, SETTLED, toast } from '../../../tools/testing/browser';
import { eventually } from '../../../tools/testing/host';

const service = await startService();
after(() => service.close());

const TOKEN = 'the-token-of-the-session';
const signIn = (page: Page, token = TOKEN) =>
  page.evaluate((given) => {
    window.ULVR!.session = { customerId: 'customer', token: given };
  }, token);

/** The page, with the development service behind its help endpoints. */
async function open(before?: string, how = reopenPage): Promise<Page> {
  const page = await how({ before, storage: { ...SETTLED, qv_ilg_intro_seen_v1: '1' } });
  await page.route(`${PRODUCT.buildService}/help/**`, async (route) => {
    const url = service.url + new URL(route.request().url()).pathname;
    const response = await route.fetch({ url }).catch(() => undefined);
    await (response ? route.fulfill({ response }) : route.abort());
  });
  return page;
}

async function openForm(before?: string, how?: typeof reopenPage): Promise<Page> {
  const page = await open(before, how);
  await signIn(page);
  await page.click('#askTopbarBtn');
  await page.locator('#akForm').waitFor();
  return page;
}

const press = (page: Page, name: string) => page.locator('#askme').getByRole('button', { name, exact: true }).click();
const newest = (page: Page) => page.locator('.ask-entry').first();

async function ask(page: Page, question: string): Promise<string> {
  await page.fill('#akQ', question);
  await page.keyboard.press('Control+Enter');
  await newest(page).locator('.badge', { hasText: /nswer/ }).first().waitFor();
  return newest(page).innerText();
}

const asked = () => service.requests.filter(({ path }) => path === '/help/ask').map(({ body }) => body);

test('each state of the sign-in has its notice; after a success the form stays', async () => {
  const page = await open();
  const says = (text: string) => page.locator('#akNotice', { hasText: text }).waitFor();
  const before = service.requests.length;
  await page.click('#askTopbarBtn');
  await says('Sign in to use Zud Or');
  assert.equal(service.requests.length, before);
  await signIn(page, 'short');
  await page.click('#askTopbarBtn');
  await says('could not be confirmed');
  await signIn(page);
  for (const special of ['hang up', { body: 'null' }] as Special[]) {
    service.next('/help/status', special);
    await page.click('#askTopbarBtn');
    await says('could not be reached');
  }
  await page.click('#askTopbarBtn');
  await page.locator('#akForm', { hasText: 'go to our help service' }).waitFor();
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'akQ');
  await page.fill('#akQ', 'half a question');
  service.next('/help/status', { status: 401, body: '{"success":false}' });
  const answered = page.waitForResponse(/status/);
  await page.click('#askTopbarBtn');
  await answered;
  assert.equal(await page.isVisible('#akNotice'), false);
  assert.equal(await page.inputValue('#akQ'), 'half a question');
});

test('prepared and written answers, refusals, and the way to support', async () => {
  const page = await openForm();
  const first = await ask(page, 'EA: <b>retcode=10016</b>');
  assert.match(first, /EA: <b>retcode=10016<\/b>\s+Answer\s.*too near to the price/s);
  await press(page, 'This does not answer it: get a written answer');
  await newest(page).getByText('Written answer', { exact: true }).waitFor();
  assert.deepEqual(
    asked().map(({ q, force_ai }) => [q, force_ai]),
    [
      ['EA: <b>retcode=10016</b>', false],
      ['EA: <b>retcode=10016</b>', true],
    ],
  );

  // A newer question comes above while the first one is on its way to support.
  await page.evaluate(() => {
    void window.askMeSupport(1);
    document.querySelector<HTMLTextAreaElement>('#akQ')!.value = 'Is the app good in rainy weather?';
    void window.askMeSend();
  });
  await page.locator('.ask-entry').last().getByText('Sent to support. We reply by e-mail.').waitFor();
  await newest(page).getByText('Zud Or answers technical questions only.').waitFor();
  assert.equal(await newest(page).getByRole('button').count(), 0);
  const received = (await (await fetch(`${service.url}/dev/help`)).json()) as object[];
  assert.deepEqual(received, [
    { app_version: PRODUCT.version, q: 'EA: <b>retcode=10016</b>', log: '', told: 'stops Invalid stops' },
  ]);

  const sent = asked().length;
  assert.match(await ask(page, 'Should I buy gold?'), /Not answered\s+Not a .* related Technical query/);
  assert.equal(await page.inputValue('#akQ'), '');
  assert.equal(asked().length, sent);
});

test('after a failure the question and its attachment are back, unless something new stands there', async () => {
  const page = await openForm();
  const failures: [Special, string][] = [
    ['hang up', 'Zud Or could not be reached. Check the internet connection and try again.'],
    [{ body: 'null' }, 'Zud Or gave no answer. Please try again.'],
    [{ status: 502, body: '<h1>Bad gateway</h1>' }, 'Zud Or gave no answer. Please try again.'],
    [{ status: 500, body: '{"error":"Busy <i>"}' }, 'Busy <i>'],
    [{ body: '{}' }, 'Zud Or could not answer just now. Please try again.'],
  ];
  for (const [special, text] of failures) {
    service.next('/help/ask', special);
    await page.evaluate(() => {
      window.ASK.logs = { label: 'a line', text: 'line <b>', open: true };
      window.askAtts();
    });
    const answer = await ask(page, 'Why?');
    assert.deepEqual(answer.split(/\n+/), ['Why?', 'Not answered', text, 'Send to support']);
    assert.equal(await page.inputValue('#akQ'), 'Why?');
    assert.equal(await page.inputValue('#akAtt-logs textarea'), 'line <b>');
  }
  service.next('/help/ask', 'hang up');
  await page.evaluate(() => {
    void window.askMeSend();
    document.querySelector<HTMLTextAreaElement>('#akQ')!.value = 'Something new';
  });
  await page.locator('#akAsk:enabled').waitFor();
  assert.deepEqual([await page.inputValue('#akQ'), await page.isVisible('#akAtt-logs')], ['Something new', false]);

  service.next('/help/support', { body: '{"success":false,"message":"Not today"}' });
  await newest(page).getByText('Send to support').click();
  await toast(page, 'Not today');
  service.next('/help/support', 'hang up');
  await newest(page).getByText('Send to support').click();
  await toast(page, `Could not send. Please write to ${PRODUCT.supportMail}.`);
  await newest(page).getByText('Send to support').click();
  await newest(page).getByText('We reply by e-mail.').waitFor();
});

test('a silent service is given up, and a long paste is told', async () => {
  // Of its own, for its clock stays stopped.
  const page = await open('', openPage);
  await signIn(page);
  await page.clock.install();
  service.next('/help/status', 'silence');
  await page.click('#askTopbarBtn');
  await page.getByText('Connecting to Zud Or…').waitFor();
  await page.clock.runFor(10_000);
  await page.getByText('could not be reached').waitFor();
  await page.click('#askTopbarBtn');
  await page.locator('#akForm').waitFor();

  service.next('/help/ask', 'silence');
  const lines = Array.from({ length: 100 }, (_, n) => `2026.01.05 10:00:00.${n + 100} Trend (XAUUSD,M5) line ${n}`);
  await page.evaluate((text) => navigator.clipboard.writeText(text), lines.join('\r\n'));
  await page.fill('#akQ', 'Why? ');
  await page.press('#akQ', 'Control+V');
  await toast(page, 'A question takes 2,000 characters: the newest lines were kept.');
  const question = await page.inputValue('#akQ');
  assert.match(question, /^Why\? 2026.*line 99$/s);
  assert.ok(question.length > 1900 && question.length <= 2000);
  await page.press('#akQ', 'Control+Enter');
  await newest(page).getByText('Looking…').waitFor();
  await page.clock.runFor(90_000);
  await newest(page).getByText('Zud Or could not be reached.').waitFor();
  await newest(page).getByText('Send to support').waitFor();
  assert.equal(await page.inputValue('#akQ'), question);
});

/** A terminal's log with one line selected, high enough to be read in two parts. */
async function drawLog(page: Page, lines: string[]): Promise<Buffer> {
  const log = await page.context().newPage();
  const rows = lines.map((line, at) => `<div class="${at === 1 && 'selected'}">${line}</div>`).join('');
  const style = 'body { margin: 0; font: 12px/22px sans-serif } .selected { background: #0a64c8; color: #fff }';
  await log.setViewportSize({ width: 420, height: 22 * lines.length });
  await log.setContent(`<style>${style}</style>${rows}`);
  const picture = await log.screenshot();
  await log.close();
  return picture;
}

test('a screenshot is read on this computer, and only its corrected text is sent', async () => {
  const page = await openForm();
  const lines = Array.from({ length: 11 }, (_, n) => `GOLD (XAUUSD,M5) retcode=100${n + 10} deal=0 order=0`);
  const pictures = { paste: lines, drop: lines.slice(0, 2) };
  const text = page.locator('#akAtt-shot textarea');
  /** Asks at once, before anything can have been read. */
  const giveAndAsk = async (how: keyof typeof pictures, type: string) =>
    page.evaluate(
      ([event, bytes, mime]) => {
        const data = new DataTransfer();
        data.items.add(new File([Uint8Array.from(bytes)], 'picture', { type: mime }));
        const options = { bubbles: true, cancelable: true, clipboardData: data, dataTransfer: data };
        const target = document.querySelector('.ask-lead')!;
        target.dispatchEvent(event === 'paste' ? new ClipboardEvent(event, options) : new DragEvent(event, options));
        document.getElementById('akAsk')!.click();
      },
      [how, [...(await drawLog(page, pictures[how]))], type] as const,
    );

  await giveAndAsk('paste', 'text/plain');
  await toast(page, 'Type a question, or attach a screenshot or your logs.');
  assert.equal(await page.isVisible('#akAtt-shot'), false);
  for (const how of ['paste', 'drop'] as const) {
    await page.fill('#akQ', 'What is this?');
    await giveAndAsk(how, 'image/png');
    await toast(page, 'Still reading the attachment. Try again in a moment.');
    await page.getByText(`${pictures[how].length} lines read`).waitFor();
    assert.deepEqual((await text.inputValue()).replace(/ +/g, ' ').split('\n'), pictures[how]);
    if (how === 'paste') await press(page, 'Remove');
  }
  await press(page, 'View or correct');
  await text.fill('corrected');

  const broken = { name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
  await page.setInputFiles('#akFile', broken);
  await toast(page, 'The screenshot could not be read.');
  const blank = await page.locator('#akAsk').evaluate(async () => {
    const canvas = new OffscreenCanvas(80, 40);
    canvas.getContext('2d');
    return [...new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())];
  });
  await page.setInputFiles('#akFile', { ...broken, buffer: Buffer.from(blank) });
  await toast(page, 'No text could be read from that picture.');
  await eventually(() => assert.deepEqual(page.workers(), []));

  await ask(page, 'What is this?');
  assert.equal(asked().at(-1).log, 'corrected');
  assert.equal(await page.isVisible('#akAtt-shot'), false);
});

/** A host with terminals whose day logs are `days`, by terminal and kind. */
const host = (days: Record<string, { experts?: object; journal?: object }>) => `{
  const days = ${JSON.stringify(days)};
  const logs = ({ id }, kind) => days[id][kind] ?? {};
  window.qvMt5 = {
    terminals: async () => ({ ok: true, terminals: Object.keys(days).map((id) => ({ id, label: 'Terminal ' + id, dir: '/' + id })) }),
  };
  window.qvWatch = {
    readDay: async (terminal, kind, day) => {
      const lines = logs(terminal, kind)[day];
      return lines ? { ok: true, lines } : { ok: false, error: 'no log for that day' };
    },
    listDays: async (terminal) => ({
      experts: Object.keys(logs(terminal, 'experts')),
      journal: Object.keys(logs(terminal, 'journal')),
    }),
    settings: async () => ({ auto: false }),
    status: async () => ({ running: false, terminals: {} }),
    notify: async () => true,
    onLines() {},
  };
}`;

test("the chosen terminal's logs go along: today's, else those of the newest day", async () => {
  const many = Array.from({ length: 200 }, (_, n) => `line ${n} ${'x'.repeat(100)}`);
  const page = await openForm(
    host({
      one: {
        experts: { 20260105: ['now'], 20250101: ['old'] },
        journal: { 20250102: ['newest'], 20250101: ['older'] },
      },
      two: { experts: { 20260105: many } },
      none: { experts: { 20260105: [], 20250101: ['old'] } },
    }),
    // By the computer's clock, as terminals name their logs
    (options) => openPage({ ...options, now: new Date(2026, 0, 5, 23, 59).getTime() }),
  );
  const attached = page.locator('#akAtt-logs');
  const text = () => attached.locator('textarea').inputValue();
  await press(page, 'Attach my logs');
  await attached.getByText('Terminal one, last 2 lines').waitFor();
  assert.equal(await text(), '--- Experts ---\nnow\n--- Journal ---\nnewest');
  await page.selectOption('#akTerm', 'Terminal none');
  await press(page, 'Attach my logs');
  await toast(page, 'No log files were found for that terminal.');
  await attached.getByText('Terminal one, last 2 lines').waitFor();
  await page.selectOption('#akTerm', 'Terminal two');
  await press(page, 'Attach my logs');
  await attached.getByText('Terminal two, last 150 lines').waitFor();
  assert.equal((await text()).length, 14_000);
  assert.match(await text(), /line 199 x+\n$/);

  // A line that the Live Monitor hands over while logs are being read stays.
  await page.evaluate(async () => {
    const reading = window.askMeLogs();
    window.ASK.logs = { label: 'a line', text: 'handed over' };
    window.askAtts();
    await reading;
  });
  assert.equal(await text(), 'handed over');
});

test('Zud Or lies over the Manual, leaves both for a section, and takes a line of the Live Monitor', async () => {
  const page = await openForm(host({ one: {} }));
  const lit = () => page.evaluate(() => [...document.querySelectorAll('.topbar .help-active')].map(({ id }) => id));
  const shown = () =>
    page.evaluate(() =>
      ['askme', 'page-help', 'seat'].filter((id) =>
        document.getElementById(id)!.checkVisibility({ visibilityProperty: true }),
      ),
    );
  await press(page, 'Open the Manual');
  assert.deepEqual(await shown(), ['page-help']);
  await page.click('#askTopbarBtn');
  assert.deepEqual(await shown(), ['askme']);
  await page.focus('#akQ');
  await page.keyboard.press('Escape');
  assert.deepEqual(await shown(), ['askme']);
  await page.focus('#akAsk');
  await page.keyboard.press('Escape');
  assert.deepEqual(await shown(), ['page-help']);
  await page.click('#askTopbarBtn');
  await press(page, 'Analyser');
  assert.deepEqual([await shown(), await page.evaluate(() => window.__activeWs)], [[], 'analyser']);

  // A line of the Live Monitor, too, has a button that opens it.
  await page.focus('#mql-input');
  await page.evaluate(() => window.askMeOpen());
  await page.focus('#akAsk');
  await page.keyboard.press('Escape');
  assert.equal(await page.evaluate(() => document.activeElement!.id), 'mql-input');

  for (const button of ['#seatTopbarBtn', '#askTopbarBtn']) {
    await page.click(button);
    await page.click('#hmBurger');
    await page.click('.drawer >> text=Analyser');
    assert.deepEqual(await shown(), [], button);
  }
  await page.click('#seatTopbarBtn');
  await page.click('#askTopbarBtn');
  assert.deepEqual(await shown(), ['askme']);
  await page.click('#ilgTopbarBtn');
  assert.deepEqual([await shown(), await lit()], [[], ['ilgTopbarBtn']]);
  await page.evaluate(() =>
    window.LIVE.feed({
      terminalId: 'one',
      label: 'Terminal',
      kind: 'journal',
      file: '20260105.log',
      history: false,
      lines: ["A\t0\t10:00:00.000\tTrades\t'A': failed market buy 0.1 EURUSD [Invalid <b>]"],
    }),
  );
  await page.locator('.live-alert').getByRole('button', { name: 'Zud Or' }).click();
  assert.match(await page.inputValue('#akAtt-logs textarea'), /failed market buy 0.1 EURUSD \[Invalid <b>\]/);
  assert.deepEqual(
    [await shown(), await lit(), await page.evaluate(() => document.activeElement?.id)],
    [['askme'], ['askTopbarBtn'], 'akQ'],
  );
});
