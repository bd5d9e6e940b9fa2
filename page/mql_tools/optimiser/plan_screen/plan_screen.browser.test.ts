import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage } from '../../../../tools/testing/browser';
import type { SignalLogs } from '../../../live_monitoring/log_files/decision_logs/dataset';
import { trades } from '../../../report_analysis/testing/sample_trades';

const SOURCE = `#property version "1.00"
input double AI_ConfidenceThreshold = 0.40; // <b>least</b>
input int    MACD_Fast = 12;
input bool   UseTrailingStop = false;
int OnInit() { return 0; }
void OnTick()
{
   Trade();
}
void OnDeinit(const int reason) { }`;

/** Trades of the fourth hour lose. */
const loadReport = (page: Page, name = 'a.html') =>
  page.evaluate(
    ([list, file]) => {
      Object.assign(window.SA, { trades: list, summary: { symbol: 'XAUUSD', deposit: 1000 }, settings: {} });
      window.anlFinalizeLoad(file, false);
    },
    [trades(Array.from({ length: 240 }, (_, at) => ({ pnl: at % 24 === 3 ? -50 : 10 }))), name] as const,
  );

async function confirmSource(page: Page, source: string) {
  await page.evaluate(() => window.showPage('anl-page-upload'));
  await page.fill('#mql-input', source);
  // A click could miss it: the button moves up when the progress bar of the report goes.
  await page.press('#mql-confirm', 'Enter');
}
const open = (page: Page) => page.evaluate(() => window.showPage('anl-page-optimizer'));

async function copied(page: Page): Promise<string> {
  await page.evaluate(() => navigator.clipboard.writeText(''));
  await page.click('#opt-plan button:has-text("Copy")');
  await page.waitForFunction(async () => (await navigator.clipboard.readText()) !== '');
  return page.evaluate(() => navigator.clipboard.readText());
}

/** What the comparison shows of the new source; empty lines that came in have no row. */
const compared = async (page: Page) =>
  (await page.locator('#opt-preview .diff > :not(del)').allTextContents()).filter(Boolean);
const verdict = (page: Page) => page.textContent('#opt-verdict');
const estimate = (page: Page) => page.textContent('#opt-estimate');
const change = (page: Page, id: string) => page.locator(`[data-planned="${id}"]`);

test('switches, totals, comparison and copied text say the same', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.go('analyser'));
  await loadReport(page);
  await confirmSource(page, SOURCE);
  await open(page);
  const agree = async () => {
    const text = await copied(page);
    assert.deepEqual(await compared(page), text.split('\n').filter(Boolean));
    return text;
  };
  const count = await verdict(page);
  assert.match(count!, /^\d of \d patches enabled$/);
  // What both changes of the hours bring counts once.
  assert.equal(await estimate(page), 'Estimated improvement: +$500 (28% of net P&L)');
  assert.match(await agree(), /int _bh\[\]\s*=\s*\{3\}/);

  const gate = change(page, 'time_filter_code');
  const toggle = gate.getByRole('switch');
  await toggle.click();
  assert.equal(await toggle.getAttribute('aria-checked'), 'false');
  assert.equal(await estimate(page), 'Toggle patches below to see estimated improvement');
  assert.doesNotMatch(await agree(), /_bh/);
  await gate.locator('.planned-title').click();
  assert.equal(await verdict(page), count);

  // The filter as a whole takes its gate along.
  const filter = change(page, 'time_filter_inputs').getByRole('switch');
  await filter.click();
  assert.equal(await toggle.getAttribute('aria-checked'), 'false');
  assert.doesNotMatch(await agree(), /_bh|BlockBadHours/);
  await filter.click();
  assert.equal(await verdict(page), count);

  await page.click('button:has-text("Disable All")');
  assert.match((await verdict(page))!, /^0 of/);
  assert.equal(await agree(), SOURCE);

  // The name of the gate's function is taken.
  await confirmSource(page, `${SOURCE}\nint QV_IsHourBlocked;`);
  await open(page);
  assert.match((await verdict(page))!, / enabled 2 not applied$/);
  assert.ok(await gate.getByText('not applied').isVisible());
  assert.equal(await estimate(page), 'Toggle patches below to see estimated improvement');
});

/** 40 trades that the engine was unsure of lost in the fourth hour; a gate held many back that would have won. */
function logs(): SignalLogs {
  const signalLog = Array.from({ length: 160 }, (_, cycle_id) => ({
    cycle_id,
    signal_id: 1,
    blocked_by: cycle_id < 120 ? '' : '<img src=x>',
    utc_hour: cycle_id < 40 ? 3 : 9,
    direction_attempted: 'BUY',
    ai_confidence: cycle_id < 40 ? 0.5 : 0.8,
    ti_regime_name: '',
  }));
  const signalOutcomes = signalLog
    .slice(0, 120)
    .map(({ cycle_id }) => ({ cycle_id, signal_id: 1, pnl: cycle_id < 40 ? -110 : 100 }));
  return { ready: true, source: 'decision-log', data: { signalLog, signalOutcomes } } as unknown as SignalLogs;
}

test('the plan is that of the report, source and logs on display', async () => {
  const page = await reopenPage();
  const isShown = (id: string) => page.locator(id).isVisible();
  await page.evaluate(() => window.go('analyser'));
  await loadReport(page);
  await open(page);
  assert.deepEqual([await isShown('#opt-upload-zone'), await isShown('#opt-plan')], [true, false]);
  await confirmSource(page, SOURCE);
  await open(page);
  assert.deepEqual([await isShown('#opt-upload-zone'), await isShown('#opt-plan')], [false, true]);

  // A switch stays as it is until there is something new.
  const version = change(page, 'version').getByRole('switch');
  await version.click();
  await open(page);
  assert.equal(await version.getAttribute('aria-checked'), 'false');
  await page.evaluate((ILogs) => {
    window.ILogs = { ...ILogs, trades: window.SA.trades };
  }, logs());
  await open(page);
  assert.equal(await version.getAttribute('aria-checked'), 'true');
  assert.match(
    (await change(page, 'time_filter_inputs').textContent())!,
    /CROSS-VALIDATED.*Log evidence: .*h03: 40 trades/s,
  );
  assert.match((await change(page, 'log_ai_confidence_threshold').textContent())!, /0\.40 → 0\.51 .*LOG/s);
  // A finding comes last, shows names as they are, and cannot be switched.
  const finding = page.locator('.planned').last();
  assert.match((await finding.textContent())!, /<img src=x> may be over-blocking.*DIAGNOSTIC/s);
  await finding.locator('.planned-title').click();
  assert.ok(await finding.getByRole('switch').isDisabled());
  assert.equal(await finding.getByRole('switch').getAttribute('aria-checked'), 'false');

  await loadReport(page, 'b.html');
  assert.deepEqual([await isShown('#opt-upload-zone'), await isShown('#opt-plan')], [true, false]);
  await confirmSource(page, SOURCE);
  await open(page);
  // The logs told of the trades of the first report.
  assert.doesNotMatch((await page.textContent('#opt-changes-list'))!, /log-derived|Log evidence/);
  await page.evaluate(() => window.switchSlot(0));
  assert.deepEqual([await isShown('#opt-upload-zone'), await page.locator('.planned').count()], [true, 0]);
});
