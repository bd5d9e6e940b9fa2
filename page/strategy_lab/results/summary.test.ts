import assert from 'node:assert/strict';
import { test } from 'node:test';
import { plain } from '../../report_analysis/testing/plain';
import type { BacktestResult, BacktestRun } from '../run_types';
import { backtest, FIGURES, optimisation, snapshot } from '../testing/sample_runs';
import { moneyLabel } from './figures';
import { outcome } from './outcome';
import { backtestSummary, engineReport, optimisationSummary } from './summary';
import { rankingTable, snapshotTable } from './tables';
import { warningsOf } from './warnings';

const summary = (result: Partial<BacktestResult> = {}, notes: string[] = []) =>
  plain(backtestSummary(backtest(result, { import_notes: notes }))).trim();
const HEADLINE = 'custom — Trades: 4 Net: $9.99 PF: 1.11 Win rate: 25.0% Max DD: 0.89%';

const resolution = {
  tape_res_pts: 226,
  tape_res_how: '',
  exit_dist_p10_pts: 150,
  ratio: 0.66,
  required_ratio: 2,
  ok: false,
  note: '',
};

const summaries: [name: string, shown: string, text: string][] = [
  ['a plain run', summary(), HEADLINE],
  [
    'an upper bound',
    summary({ net_profit_is_bound: true, resolution }),
    `${HEADLINE.replace('$', '≤ $')} ⚠ Net is an UPPER BOUND, not a forecast — tightest exits (p10) 150 pts vs tape resolution 226 pts = 0.66× (need 2×). The tape cannot see the retrace that stops these winners out, so the figure can only be overstated.`,
  ],
  [
    'exits wide enough',
    summary({ resolution: { ...resolution, tape_res_pts: null, ratio: null } }),
    `${HEADLINE} Resolution OK — tightest exits (p10) 150 pts vs tape resolution — pts.`,
  ],
  [
    'a position that few brokers allow',
    summary({ leverage: 34.2 }),
    `${HEADLINE} ⚠ A position was worth 34 times the equity — that needs a leverage of 1:34, which many brokers do not grant.`,
  ],
  [
    'a position on the way to a lost account',
    summary({ leverage: 26_681, max_drawdown_pct: 100 }),
    `⚠ The account was lost on the way — its equity fell to 0 or below, where a broker has closed every trade. Nothing after that could have been earned. ${HEADLINE.replace(/Max DD: \S+/, 'Max DD: 100.00%')}`,
  ],
  ['a position that most brokers allow', summary({ leverage: 19.9 }), HEADLINE],
  [
    'legs without ticks',
    summary({ intrabar: 'legs-no-data', fallback_bars: 58230 }),
    `${HEADLINE} ⚠ Intrabar: legs-no-data — 0 bars on the tick path, 58,230 bar-model fallback (the loaded file carries no tick enrichment — this run IS the bar model).`,
  ],
  [
    'a remote run',
    summary({ intrabar: 'ticks', legged_bars: undefined, ticked_bars: 1234, labtick: { tau: 4, run_s: 12 } }),
    `${HEADLINE} Intrabar: ticks (VPS tick engine · TAU 4 pts · stop fill at tick · 12 s) — 1,234 bars on the tick path, 0 bar-model fallback.`,
  ],
  [
    'a portfolio',
    summary({ intrabar: 'ticks', ticked_bars: 251528, fallback_bars: 352, by_book: {} }),
    `${HEADLINE} Intrabar: ticks — 251,528 bars on the tick path, 352 bar-model fallback (all books together: each counts every bar).`,
  ],
  [
    'a profit after the whole account was lost',
    summary({ max_drawdown_pct: 104.2 }),
    `⚠ The account was lost on the way — its equity fell to 0 or below, where a broker has closed every trade. Nothing after that could have been earned. ${HEADLINE.replace('0.89', '104.20')}`,
  ],
  [
    'warnings around the figures',
    summary({ engine_meta: { version: 'custom', warning: 'Base series is M5' } }, ['No card', '<b>']),
    `⚠ Base series is M5 ${HEADLINE} No card &lt;b&gt;`,
  ],
];
for (const [name, shown, text] of summaries) test(name, () => assert.equal(shown, text));

test('that a new Expert Advisor lacks the tested values is said once, where the forms make it', () => {
  const params = [{ name: 'buyTP', used: 20, other: 400 }];
  const preset = [{ name: 'BuyStopLoss', used: 900, other: 1600 }];
  const set_overlay = { file: 'live.set', loaded_at: '', applied: [], unavailable: [], unmapped: [], invalid: [] };
  const told = (from_elsewhere: BacktestRun['from_elsewhere'], engine = 'custom') =>
    warningsOf(backtest({}, { engine, from_elsewhere, set_overlay }));
  const [ofParams, ofPreset] = [
    'Tested with buyTP 20 from Engine params, in place of 400.',
    'Tested with BuyStopLoss 900 from live.set, in place of 1600.',
  ];
  const ofForms = 'A new EA has the values of your forms.';
  assert.deepEqual(told({ params, preset }), [`${ofParams} ${ofForms}`, ofPreset]);
  assert.deepEqual(told({ params: [], preset }), [`${ofPreset} ${ofForms}`]);
  assert.deepEqual(told({ params, preset: [] }, 'v5'), [ofParams]);
});

test('an engine without a certificate is not called certified', () => {
  const certified = plain(engineReport({ requires: 'M1 bars', certification: 'run 7' }));
  assert.match(
    certified,
    /^Data requirement: M1 bars \. Certified under run 7 — compare settings with these figures; /,
  );
  assert.equal(
    plain(engineReport({ certification: 'NOT certified - MT5 is the arbiter' })),
    'NOT certified - MT5 is the arbiter.',
  );
});

test('the ranking names what differs, and marks what has too few trades or ended early', () => {
  const run = optimisation();
  const { text } = rankingTable(run.result);
  assert.match(
    plain({ text }),
    /\{&quot;sl&quot;:400\} 4 \$9\.99 1\.11 25\.0% 0\.89% \{&quot;sl&quot;:600\} Drawdown stop 4 \$500\.00/,
  );
  assert.equal(text.match(/Too few trades/g)?.length, 1);
  run.result.results[0]!.max_drawdown_pct = 104.2;
  assert.match(plain(rankingTable(run.result)), /400\} Account lost 4 \$9\.99/);
});

test('an optimisation says once what holds for some of its combinations', () => {
  const [best, next] = optimisation().result.results;
  const results = [best!, { ...next!, net_profit_is_bound: true, resolution, leverage: 40 }];
  assert.equal(
    plain(optimisationSummary(optimisation({ results }))).trim(),
    'Optimisation (custom) — best first, target: net profit ⚠ Net after &quot;≤&quot; is an UPPER BOUND, not a forecast — tightest exits (p10) 150 pts vs tape resolution 226 pts = 0.66× (need 2×). The tape cannot see the retrace that stops these winners out, so the figure can only be overstated. ⚠ A position was worth 40 times the equity — that needs a leverage of 1:40, which many brokers do not grant.',
  );
});

test('a snapshot shows its first timeframe, if it came that far', () => {
  const table = (run: ReturnType<typeof snapshot>) => run.mode === 'snapshot' && plain(snapshotTable(run.result));
  const rows = 'MACD main, signal -1.5 ✓ SMA main warming up ✗ ';
  assert.equal(table(snapshot()), ` Rows on M5 (shift 1 value shown): Indicator Buffers Last closed Warm ${rows}`);
  assert.equal(table(snapshot({ tfs: {} })), ' No timeframe was finished before the run stopped. ');
});

const outcomes = [
  [backtest(), 'Backtest complete — 4 trades.'],
  [
    backtest({ aborted: true }, { it_import_count: 3 }),
    'Backtest ABORTED — partial result: 4 trades up to the stop point. (Custom Build import: 3 inputs)',
  ],
  [backtest({}, { engine: 'v5', it_import_count: 3 }), 'Backtest complete — 4 trades. (IT import: 3 inputs)'],
  [optimisation(), 'Optimisation complete — 2 combinations.'],
  [optimisation({ completed_combos: 80 }), 'Optimisation complete — 2 combinations shown, the best of 80.'],
  [
    optimisation({ aborted: true, total_combos: 81 }),
    'Optimisation ABORTED — 2 of 81 combinations finished (shown below).',
  ],
  [snapshot({ aborted: true }), 'Snapshot ABORTED — partial timeframes shown.'],
] as const;
for (const [run, text] of outcomes) test(text, () => assert.equal(outcome(run), text));

test('amounts on axes and in tips', () => {
  const amounts = [-1234.5, 12345, 2.5e6, 43.9, 20, 0.456, 250.6, 3e9, 4.5e12, -2e15, FIGURES.net_profit];
  const labels = [
    '-$1,235',
    '$12.3K',
    '$2.50M',
    '$43.90',
    '$20',
    '$0.46',
    '$251',
    '$3.00B',
    '$4.50T',
    '-$2.00e+15',
    '$9.99',
  ];
  assert.deepEqual(amounts.map(moneyLabel), labels);
});
