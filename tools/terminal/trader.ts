import { appendFileSync, existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { decisionFolder } from '../../app/qv_watch/day_files';
import type { LiveChart, TestTerminal } from './terminal';

const COLUMNS =
  'ts,engine,symbol,book,tf,cycle_id,signal_id,side,decision,blocked_by,ticket,confidence,price,spread_pts,reason,regime';
const BOOK = 'S1-BOTH';
const LOTS = '0.10';
const ACCOUNT = "'1000'";
/** The broker's clock is so many hours ahead. */
const SERVER_AHEAD = 2;

type Side = 'buy' | 'sell';

interface Trade {
  order: number;
  side: Side;
  entry: number;
}

interface Decision {
  decision: string;
  side: Side;
  price: number;
  gate?: string;
  order?: number;
  reason?: string;
}

/** Lets the engines of a played terminal trade: everything is written that a terminal and its engines write then. */
export function createTrader(terminal: TestTerminal) {
  const trades = new Map<LiveChart, Trade>();
  let price = 2650;
  let order = 5000;
  let cycle = 0;

  const journal = (message: string) => terminal.log('journal', 'Trades', `${ACCOUNT}: ${message}`);
  const print = ({ expert, symbol, timeframe }: LiveChart, message: string) =>
    terminal.log('experts', `${expert?.name} (${symbol},${timeframe})`, message);

  function decide({ expert, symbol }: LiveChart, { decision, side, price, gate, order, reason }: Decision): void {
    const folder = decisionFolder({ id: '', label: '', dir: terminal.folder, mql5: join(terminal.folder, 'MQL5') });
    mkdirSync(folder, { recursive: true });
    const file = join(folder, `${expert?.name}.csv`);
    const now = new Date();
    const time = new Date(now.getTime() + SERVER_AHEAD * 3_600_000 - now.getTimezoneOffset() * 60_000);
    const ts = time.toISOString().slice(0, 19).replaceAll('-', '.').replace('T', ' ');
    const signal = [ts, expert?.name, symbol, BOOK, 'M5', ++cycle, 1, side.toUpperCase()];
    const row = [...signal, decision, gate, order, 0.7, price.toFixed(2), 20, reason, 'calm'].join();
    appendFileSync(file, `${existsSync(file) ? '' : `${COLUMNS}\n`}${row}\n`);
  }

  /** What the terminal writes once its server has done a request. */
  function done(side: Side, symbol: string): void {
    const volume = `${side} ${LOTS}`;
    journal(`deal #${order + 1000} ${volume} ${symbol} at ${price.toFixed(2)} done (based on order #${order})`);
    journal(`order #${order} ${volume} / ${LOTS} ${symbol} at market done in 120.500 ms`);
  }

  function open(chart: LiveChart): void {
    const side = ++order % 2 ? 'buy' : 'sell';
    const away = side === 'buy' ? 10 : -10;
    const [stop, target] = [price - away, price + 2 * away].map((level) => level.toFixed(2));
    print(chart, `[CCY] sizing ${BOOK}: lot ${LOTS} risks 100.00 USD = 1.00%`);
    journal(`market ${side} ${LOTS} ${chart.symbol} sl: ${stop} tp: ${target}`);
    done(side, chart.symbol);
    print(chart, `PF [${BOOK}] ${side.toUpperCase()} ${LOTS} lots at ${price.toFixed(2)}`);
    decide(chart, { decision: 'OPENED', side, price, order });
    trades.set(chart, { order, side, entry: price });
  }

  function close(chart: LiveChart, { order: ticket, side, entry }: Trade): void {
    const back = side === 'buy' ? 'sell' : 'buy';
    const { symbol } = chart;
    order++;
    journal(`market ${back} ${LOTS} ${symbol}, close #${ticket} ${side} ${LOTS} ${symbol} ${entry.toFixed(2)}`);
    done(back, symbol);
    const profit = (side === 'buy' ? price - entry : entry - price) * 10;
    const reason = `why=early exit;profit=${profit.toFixed(2)};swap=0;commission=-0.70`;
    decide(chart, { decision: 'CLOSED', side, price, order: ticket, reason });
    trades.delete(chart);
  }

  return {
    /** Opens a position on the chart, or closes it. */
    turn(chart: LiveChart): void {
      const trade = trades.get(chart);
      if (trade) close(chart, trade);
      else open(chart);
      chart.hasPosition = !trade;
    },
    /** The market moves, and the engines look at it. */
    tick(): void {
      price += Math.random() * 4 - 2;
      for (const chart of terminal.charts())
        if (chart.expert)
          decide(chart, {
            side: 'buy',
            price,
            ...(cycle % 5 ? { decision: 'NONE' } : { decision: 'VETO', gate: 'SpreadGuard' }),
          });
    },
  };
}
