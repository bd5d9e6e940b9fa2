/** Small runs as the engine and the page write them. */
import { NOTHING_ELSE } from '../inputs/from_elsewhere';
import type {
  BacktestResult,
  BacktestRun,
  Figures,
  LabRun,
  OptimisationResult,
  OptimisationRun,
  SnapshotResult,
  TradeRow,
} from '../run_types';

/** A Thursday, 09:00 UTC. */
export const NINE = Date.UTC(2025, 2, 13, 9) / 1000;
const minutes = (count: number) => NINE + count * 60;

export const trade = (fields: Partial<TradeRow> = {}): TradeRow => ({
  side: 'BUY',
  lots: 0.1,
  entry: 2900,
  exit: 2910,
  profit: 100,
  open_time: minutes(0),
  close_time: minutes(30),
  tf: 'M5',
  reason: 'tp',
  mfe: 10,
  mae: 2,
  sl0: 2895,
  tp0: 2910,
  sl_path: [[minutes(0), 2895]],
  ...fields,
});

/** In the order in which they closed; the second and the third in the same second. */
export const TRADES: TradeRow[] = [
  trade(),
  trade({
    side: 'SELL',
    exit: 2905,
    profit: -50.005,
    open_time: minutes(20),
    close_time: minutes(60),
    reason: 'sl',
    mae: 5,
    mfe: 1,
    sl0: 2905,
  }),
  trade({
    exit: 2896,
    profit: -40,
    open_time: minutes(10),
    close_time: minutes(60),
    tf: 'H1',
    reason: 'sl',
    mae: 4,
    mfe: 3,
  }),
  trade({
    exit: 2900,
    profit: 0,
    open_time: minutes(90),
    close_time: minutes(85),
    tf: '?',
    reason: 'end',
    mae: 0,
    mfe: 0,
    sl0: 0,
    tp0: 0,
    sl_path: [[minutes(90), 0]],
  }),
];

export const FIGURES: Figures = {
  trades: 4,
  net_profit: 9.99,
  gross_profit: 100,
  gross_loss: 90.01,
  profit_factor: 1.11,
  win_rate: 25,
  max_drawdown_pct: 0.89,
  final_balance: 10009.99,
  commission_paid: 0,
  swap_paid: 0,
  intrabar: 'off',
  legged_bars: 0,
  ticked_bars: 0,
  fallback_bars: 0,
  by_tf: {
    M5: { trades: 2, wins: 1, net: 49.99, gross_profit: 100, gross_loss: 50.01, win_rate: 50, profit_factor: 2 },
    H1: { trades: 1, wins: 0, net: -40, gross_profit: 0, gross_loss: 40, win_rate: 0, profit_factor: 0 },
  },
  net_profit_is_bound: false,
};

const ABOUT = {
  engine: 'custom',
  fn: 'run',
  data_file: 'EURUSD_M5_2025.csv',
  data_window: { from: '2025-03-13', to: null },
  data_tf: 'M5',
  initial_balance: 10000,
  spread_points: 20,
  intrabar_requested: 'off',
  tick_remote: false,
  cost_model: {
    commission_per_lot: 0,
    swap_long_points: 0,
    swap_short_points: 0,
    use_bar_spread: true,
    fill_next_open: true,
    exec_cost_pts: 2,
  },
  it_import_count: 0,
  import_notes: [],
  params_sent: null,
  set_overlay: null,
  from_elsewhere: NOTHING_ELSE,
  market: null,
  generated_at: '2025-04-01T12:00:00.000Z',
} as const;

export const backtest = (result: Partial<BacktestResult> = {}, about: Partial<BacktestRun> = {}): BacktestRun => ({
  ...ABOUT,
  mode: 'backtest',
  params_sent: { risk_pct: 0.5, tf_rr: { M15: 3 } },
  ...about,
  result: {
    ...FIGURES,
    engine: 'custom',
    equity_curve: [
      [minutes(0), 10000],
      [minutes(30), 10100],
      [minutes(60), 10009.99],
    ],
    trades_list: TRADES,
    aborted: false,
    engine_meta: { version: 'custom', py_engine: '0.5.0', source: 'a test' },
    engine_config: { tf_rr: { M15: 3, H1: 2 }, risk_pct: 0.5, levels: [1, 2], note: null },
    bars: 100,
    bars_total: 200,
    ...result,
  },
});

export const optimisation = (result: Partial<OptimisationResult> = {}): OptimisationRun => ({
  ...ABOUT,
  mode: 'optimise',
  result: {
    engine: 'custom',
    target: 'net_profit',
    results: [
      { ...FIGURES, params: { sl: 400, config: { lots: 0.1 } }, viable: true },
      { ...FIGURES, params: { sl: 600, config: { lots: 0.1 } }, viable: false, stopped: true, net_profit: 500 },
    ],
    aborted: false,
    completed_combos: 2,
    total_combos: 2,
    engine_meta: { version: 'custom' },
    engine_config_base: { sl: 400, config: { lots: 0.1 } },
    sweep_axes: ['sl'],
    ...result,
  },
});

export const snapshot = (result: Partial<SnapshotResult> = {}): LabRun => ({
  ...ABOUT,
  mode: 'snapshot',
  result: {
    symbol: 'XAUUSD',
    base_tf: 'M5',
    bars: 100,
    bars_total: 200,
    aborted: false,
    tfs: {
      M5: {
        bars: 100,
        rows: {
          MACD: { buffers: { main: [-1.5, -1.25, null], signal: [0.5, 0.25, 0] }, warmup_complete: true },
          SMA: { buffers: { main: [null, null, null] }, warmup_complete: false },
        },
      },
    },
    ...result,
  },
});
