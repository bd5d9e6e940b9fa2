import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { TradeRow } from '../run_types';
import { backtest, trade } from '../testing/sample_runs';
import { analysisOf } from './analysis';

test('trades follow their closing, with a running balance', () => {
  const { trades } = analysisOf(backtest());
  assert.deepEqual(
    trades.map(({ n, entry_time, dir, pnl, balance, comment }) => [n, entry_time, dir, pnl, balance, comment]),
    [
      [1, '2025.03.13 09:00:00', 'buy', 100, 10100, 'ZoRidoro custom M5'],
      [2, '2025.03.13 09:10:00', 'buy', -40, 10060, 'ZoRidoro custom H1'],
      [3, '2025.03.13 09:20:00', 'sell', -50, 10010, 'ZoRidoro custom M5'],
      [4, '2025.03.13 10:30:00', 'buy', 0, 10010, 'ZoRidoro custom'],
    ],
  );
  const { hour, dow, date, month, hold_min, move, exit_comments } = trades[2]!;
  assert.deepEqual([hour, dow, date, month, hold_min, move], [9, 'Thu', '2025.03.13', '2025.03', 40, -5]);
  assert.equal(exit_comments, 'sl');
  // It was opened on the last bar, which is stamped with its beginning.
  assert.equal(trades[3]!.hold_min, 0);
});

test('swap comes on top of a profit, and the price alone brought what commission took from it', () => {
  const rows = [trade({ profit: 93, swap: -4.5 }), trade({ lots: 0.2, profit: -10 })];
  const { trades, summary } = analysisOf(backtest({ trades_list: rows, commission_paid: 21 }));
  assert.deepEqual(
    trades.map(({ pnl, price_pnl, balance }) => [pnl, price_pnl, balance]),
    [
      [88.5, 100, 10088.5],
      [-10, 4, 10078.5],
    ],
  );
  assert.equal(summary.commission, -21);
});

test('prices have the decimals of their symbol', () => {
  const [pair] = analysisOf(backtest({ trades_list: [trade({ entry: 1.0812, exit: 1.08243 })] })).trades;
  assert.equal(pair!.move, 0.00123);
  const [gold] = analysisOf(backtest({ trades_list: [trade({ entry: 2634.1800000000003 })] })).trades;
  assert.equal(gold!.entry_price, 2634.18);
});

test('a stop that the price jumped past is told with the trade, wherever it was moved', () => {
  const path: TradeRow['sl_path'] = [
    [0, 2880],
    [60, 2890],
  ];
  const rows = ['sl', 'sl-open', 'tp'].map((reason) => trade({ exit: 2870, reason, sl_path: path }));
  assert.deepEqual(
    analysisOf(backtest({ trades_list: rows })).trades.map(({ due_price }) => due_price),
    [2890, 2890, undefined],
  );
});

test('the summary has what a report has', () => {
  assert.deepEqual(analysisOf(backtest()).summary, {
    symbol: 'EURUSD',
    period: 'M5',
    deposit: 10000,
    net_profit: 9.99,
    gross_profit: 100,
    gross_loss: -90.01,
    profit_factor: 1.11,
    sharpe: 0.67,
    recovery: 0.11,
    expected_payoff: 2.5,
    total_trades: 4,
    profit_trades: '1 (25.00%)',
    loss_trades: '2 (50.00%)',
    long_trades: '3 (33.33%)',
    short_trades: '1 (0.00%)',
    largest_win: 100,
    largest_loss: -50,
    avg_win: 100,
    avg_loss: -45.01,
    max_dd_bal: '90.01 (0.89%)',
    abs_dd_eq: 0,
    max_dd_eq: '90.01 (0.89%)',
    rel_dd_eq: '0.89% (90.01)',
    max_consec_loss: '2',
    avg_hold: '0h 30m',
    _isHedging: true,
  });
});

test('a run that never lost has a profit factor of 999, but its open losses count; one of an unknown file is gold', () => {
  const figures = { trades_list: [trade()], profit_factor: null, gross_loss: 0 };
  const run = backtest(
    { ...figures, equity_curve: [12_000, 9000, 10_100].map((equity, at) => [at, equity]) },
    { data_file: 'prices.csv' },
  );
  const { symbol, profit_factor, gross_loss, avg_loss, abs_dd_eq } = analysisOf(run).summary;
  assert.deepEqual([symbol, profit_factor, gross_loss, avg_loss], ['XAUUSD', 999, 0, 0]);
  assert.equal(abs_dd_eq, 1000);
});

test('the settings name the run, then all that its engine ran with', () => {
  const about = { Source: 'Strategy Lab — Python Engine', Engine: 'custom', 'Data file': 'EURUSD_M5_2025.csv' };
  const costs = 'spreads of the file, else 20 points, slippage of 2 points, no commission, no swap';
  const rest = { 'Data timeframe': 'M5', 'Initial balance': 10000, Costs: costs };
  const { settings } = analysisOf(backtest({}, { it_import_count: 7 }));
  assert.deepEqual(Object.entries(settings), [
    ...Object.entries({ ...about, ...rest, 'IT inputs imported': 7 }),
    ['levels', '[1,2]'],
    ['note', '—'],
    ['risk_pct', 0.5],
    ['tf_rr.H1', 2],
    ['tf_rr.M15', 3],
  ]);
  const sent = analysisOf(backtest({ engine_config: {} })).settings;
  assert.deepEqual(sent, { ...about, ...rest, risk_pct: 0.5, 'tf_rr.M15': 3 });
});
