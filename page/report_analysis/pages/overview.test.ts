import assert from 'node:assert/strict';
import { test } from 'node:test';
import { advancedMetrics } from '../figures/advanced';
import { headline } from '../figures/headline';
import { detectBrain } from '../read/brain';
import { plain } from '../testing/plain';
import { results, trades } from '../testing/sample_trades';
import type { Analysis, Summary, Trade } from '../types';
import { brainCard } from './brain_card';
import { htmlReport } from './html_report';
import { headlineFigures, settingsTable, winLoss } from './overview_results';

const stated: Partial<Summary> = {
  net_profit: 1234.5,
  total_trades: 808,
  profit_trades: '244 (89.05%)',
  profit_factor: 1.5,
  avg_win: 20,
  avg_loss: -10,
  sharpe: 2.345,
  max_dd_bal: '41 031.91 (24.90%)',
  rel_dd_eq: '70.23% (9 136.11)',
};
const headlines: [name: string, pnls: number[], summary: Partial<Summary>, says: string][] = [
  [
    "the report's own figures, and what it says of winners and losers beside what the trades say",
    [5, -3],
    { ...stated, commission: -1250.5 },
    'Net Profit $1,235 After $1,250.50 of commissions Win Rate 50.0% MetaTrader’s count: 89.0% Profit Factor 1.67 In the report: 1.50 Total Trades 808 Avg Win $5 Avg Loss -$3 Sharpe Ratio 2.35 Max Drawdown 24.9% of the balance 70.2% of equity',
  ],
  [
    'a report whose trades are missing',
    [],
    stated,
    'Net Profit $1,235 Win Rate 89.0% Profit Factor 1.50 Total Trades 808 Avg Win $20 Avg Loss -$10 Sharpe Ratio 2.35 Max Drawdown 24.9% of the balance 70.2% of equity',
  ],
  [
    'a Strategy Lab run, which knows no fall of the balance',
    [],
    { max_dd_bal: '5990.10 (54.47%)', rel_dd_eq: '54.47% (5990.10)' },
    'Net Profit $0.00 Win Rate 0% Profit Factor 0.00 Total Trades 0 Avg Win $0.00 Avg Loss $0.00 Sharpe Ratio – Max Drawdown 54.5% of equity',
  ],
  [
    'without them the trades speak',
    [50, 0, -20, -40],
    { net_profit: 0, gross_profit: 50, gross_loss: -60 },
    'Net Profit -$10 Win Rate 25.0% Profit Factor 0.83 Total Trades 4 Avg Win $50 Avg Loss -$30 Sharpe Ratio – Max Drawdown --',
  ],
  [
    'a test without a losing trade',
    [50, 0],
    { profit_factor: 0, gross_profit: 50 },
    'Net Profit $50 Win Rate 50.0% Profit Factor ∞ Total Trades 2 Avg Win $50 Avg Loss $0.00 Sharpe Ratio – Max Drawdown --',
  ],
  [
    'nothing at all',
    [],
    {},
    'Net Profit $0.00 Win Rate 0% Profit Factor 0.00 Total Trades 0 Avg Win $0.00 Avg Loss $0.00 Sharpe Ratio – Max Drawdown --',
  ],
];
for (const [name, pnls, summary, says] of headlines)
  test(`headline: ${name}`, () =>
    assert.equal(plain(headlineFigures(headline(results(...pnls), summary), summary)).trim(), says));

test('headline: positions that closed in parts stand beside the exits that the terminal counts', () => {
  const says = (total_trades: number, ...list: Partial<Trade>[]) =>
    plain(headlineFigures(headline(trades(list), { total_trades }), {}));
  assert.match(says(4, { partials: 3 }, {}), /Total Trades 4 Exits of 2 positions Avg/);
  assert.match(says(3, { partials: 3 }), /Total Trades 3 Exits of 1 position Avg/);
  assert.match(says(9, { partials: 3 }, {}), /Total Trades 9 Avg/);
});

test('wins and losses are counted in the trades, their ratio follows the headline', () => {
  const trades = results(5, 0, -3);
  assert.match(plain(winLoss(trades, headline(trades, stated), '3 (-9)')), /Wins 1 Losses 1 .* 1\.67 .* 3 \(-9\)/);
  assert.match(plain(winLoss([], headline([], {}), '')), /Ratio -- Max Consec\. Losses --/);
});

const analysis = (pnls: number[], more: Partial<Analysis>) =>
  ({ trades: results(...pnls), summary: {}, settings: {}, mqlSource: '', brain: null, ...more }) as Analysis;

test('the saved report counts the trades and names their costs', () => {
  const given = analysis([100, -50, 100], {
    summary: { ...stated, symbol: 'EURUSD.r', commission: -7, _stillOpen: { positions: 1, result: -900 } },
    settings: { Trail: false, Risk: 3 },
  });
  const text = htmlReport(given, advancedMetrics(given.trades)!, (chart) => (chart === 'pnl-chart' ? 'data:,x' : null));
  assert.match(
    plain({ text }),
    /EURUSD\.r — Backtest Report .*Net Profit \$1,235 After \$7\.00 of commissions Win Rate 66\.7% Profit Factor 4\.00 .*Total Trades 3 Wins 2 Losses 1 Max Drawdown 50\.0% In % of the profit\. The equity fell by 70\.2% .*1 position was still open.*Share of the highest profit so far\..*Trail false Risk 3 /,
  );
  assert.equal(text.match(/<img/g)?.length, 1, 'a chart that could not be taken leaves no broken picture');
  const winner = analysis([5], {});
  assert.match(plain({ text: htmlReport(winner, advancedMetrics(winner.trades)!, () => null) }), /Profit Factor ∞/);
  assert.match(plain(settingsTable(given.settings)), /Trail false Risk 3/);
});

const source = 'Brain_OnInit(); Brain_OnTick(); Brain_CanOpenNew(); input bool Brain_On = true;';
const cards: [name: string, pnls: number[], more: Partial<Analysis>, says: RegExp][] = [
  [
    'high drawdown',
    [1],
    { summary: { max_dd_bal: '9 (24.90%)' } },
    /shows high drawdown \(24\.9% of the balance\)\. Adding .*Upload/,
  ],
  ['an account near its end', [1], { summary: stated }, /shows high drawdown \(70\.2% of equity\)/],
  [
    'a Strategy Lab run',
    [1],
    { summary: { max_dd_bal: '9 (54.47%)', rel_dd_eq: '54.47% (9)' } },
    /high drawdown \(54\.5% of equity\)/,
  ],
  ['exactly 20%', [1], { summary: { max_dd_bal: '9 (20.00%)' }, mqlSource: 'x' }, /healthy risk .*RO Dadevezad\. $/],
  ['a streak of the trades', [-1, -1, -1, -1, -1, 0, -1], {}, /shows a long loss streak \(5 trades\)\./],
  ['statistics that nobody could read', [1], { summary: { _statsMissing: true } }, /detected\. If you want/],
  [
    'a drawdown without other statistics',
    [1],
    { summary: { _statsMissing: true, rel_dd_eq: '2% (9)' } },
    /healthy risk/,
  ],
  ['version 3', [1], { brain: detectBrain(source) }, /V3 ✅ Vodozeva Zavuz v3 .* inputs \(1\) On true .*Upgrade/],
  ['no trades', [], {}, /^$/],
];
for (const [name, pnls, more, says] of cards)
  test(`Virar card: ${name}`, () => assert.match(plain(brainCard(analysis(pnls, more))), says));
