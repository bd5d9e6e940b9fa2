import type { BacktestResult, TimeframeFigures, TradeRow } from '../../../page/strategy_lab/run_types';
import { type Endpoint, json, type Reply } from '../reply';
import { type Bar, outline, packedFile, samplePrices, textExport } from '../sample_prices';

const BARS = 20_000;
const stamp = ({ time }: Bar): string => new Date(time * 1000).toISOString().replace(/\D/g, '').slice(0, 12);
const named = (bars: readonly Bar[], end: string) => `XAUUSD_M1_${stamp(bars[0]!)}_${stamp(bars.at(-1)!)}${end}`;

/** A month of gold packed with its ticks, and its first week as text. */
function priceFiles(): Record<string, Reply['body']> {
  const bars = samplePrices(BARS);
  const week = bars.slice(0, BARS / 4);
  return { [named(bars, '.qvp')]: packedFile(bars), [named(week, '_WEEK.csv')]: textExport(week) };
}

const PORTFOLIOS = ['v6', 'v7'];
const LOTS = 0.1;
const CONTRACT = 100;
const cents = (amount: number) => Math.round(amount * 100) / 100;
const total = (list: readonly number[]) => cents(list.reduce((sum, value) => sum + value, 0));

/** A trade every two hours, by turns a buy and a sell, closed after one. */
const sampleTrades = (): TradeRow[] => {
  const bars = samplePrices(BARS);
  return Array.from({ length: Math.floor(BARS / 120) }, (_, n) => {
    const held = bars.slice(n * 120, n * 120 + 60);
    const [first, last] = [held[0]!, held.at(-1)!];
    const [entry, exit] = [first.path[0]!, last.path.at(-1)!];
    const side = n % 2 ? -1 : 1;
    const moves = held.flatMap((bar) => outline(bar).map((price) => side * (price - entry)));
    const stop = cents(entry - side * 12);
    return {
      side: side > 0 ? 'BUY' : 'SELL',
      lots: LOTS,
      entry,
      exit,
      profit: cents(side * (exit - entry) * LOTS * CONTRACT),
      open_time: first.time,
      close_time: last.time,
      tf: n % 3 ? 'M15' : 'M5',
      reason: 'signal',
      mfe: cents(Math.max(0, ...moves)),
      mae: cents(Math.max(0, ...moves.map((move) => -move))),
      sl0: stop,
      tp0: cents(entry + side * 18),
      sl_path: [[first.time, stop]],
    };
  });
};

function figures(trades: readonly TradeRow[]): TimeframeFigures {
  const profits = trades.map(({ profit }) => profit);
  const won = profits.filter((profit) => profit > 0);
  const lost = -total(profits.filter((profit) => profit < 0));
  return {
    trades: trades.length,
    wins: won.length,
    net: total(profits),
    gross_profit: total(won),
    gross_loss: lost,
    win_rate: Math.round((1000 * won.length) / trades.length) / 10,
    profit_factor: lost ? cents(total(won) / lost) : null,
  };
}

/** What a finished job answers, whatever was asked: made-up trades, and a warning that says so. */
function sampleResult(engine: string, balance: number): BacktestResult {
  const trades = sampleTrades();
  const { wins: _, net, ...whole } = figures(trades);
  let [equity, peak, drawdown] = [balance, balance, 0];
  const curve = trades.map(({ close_time, profit }): [number, number] => {
    equity = cents(equity + profit);
    peak = Math.max(peak, equity);
    drawdown = Math.max(drawdown, (100 * (peak - equity)) / peak);
    return [close_time, equity];
  });
  const of = (tf: string) => figures(trades.filter((trade) => trade.tf === tf));
  return {
    ...whole,
    engine,
    net_profit: net,
    max_drawdown_pct: cents(drawdown),
    final_balance: equity,
    commission_paid: 0,
    swap_paid: 0,
    intrabar: 'ticks',
    ticked_bars: BARS - 40,
    fallback_bars: 40,
    by_tf: PORTFOLIOS.includes(engine) ? {} : { M5: of('M5'), M15: of('M15') },
    equity_curve: curve,
    trades_list: trades,
    engine_meta: {
      version: engine,
      warning: 'This is a sample of the development service: made-up trades, whatever engine and settings you choose.',
    },
    engine_config: {},
    labtick: { tau: 4, run_s: 2.1 },
  };
}

/** Price files, and a tick engine whose jobs are queued at the first poll, running at the second, done at the third. */
export const lab: Endpoint = () => {
  const jobs: { polls: number; result: () => BacktestResult }[] = [];
  return {
    'GET /data-list': () =>
      json({ ok: true, files: Object.entries(priceFiles()).map(([name, file]) => ({ name, bytes: file.length })) }),
    'GET /data-get': ({ query }) => {
      const body = new Map(Object.entries(priceFiles())).get(query.get('name') ?? '');
      return body ? { status: 200, type: 'application/octet-stream', body } : json({ error: 'no such file' }, 404);
    },
    'POST /lab-run': ({ body }) => {
      if (!body?.session_token) return json({ error: 'Sign in to run on the tick engine.' }, 401);
      if (!/^v[3467]$/.test(body.engine))
        return json({ error: `The tick engine has no engine "${body.engine}".` }, 400);
      jobs.push({ polls: 0, result: () => sampleResult(body.engine, body.cfg_kw?.balance ?? 10_000) });
      return json({ job_id: String(jobs.length), queue_depth: 2 });
    },
    'GET /lab-job/*': ({ path }) => {
      const job = jobs[Number(path.slice('/lab-job/'.length)) - 1];
      if (!job) return json({ error: 'There is no such job.' }, 404);
      job.polls++;
      if (job.polls === 1) return json({ state: 'queued' });
      if (job.polls === 2) return json({ state: 'running', progress: { done: 500, total: 2000 } });
      return json({ state: 'done', result: job.result() });
    },
  };
};
