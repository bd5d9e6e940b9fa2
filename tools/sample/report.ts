/** A Strategy Tester report of a year that nobody has traded: the same one each time. */
import { timeText } from '../../page/base/format';
import { deal, sampleHtml, utf16 } from '../../page/report_analysis/testing/sample_report';
import { chanceFrom } from './chance';

const DEPOSIT = 10_000;
const LOTS = 0.1;
const OUNCES = 100;
const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
/** Each hour has its own luck: the afternoon is good, the late evening bad. */
const HOURS = [8, 9, 10, 13, 14, 15, 16, 20, 21];
const EDGE: Record<number, number> = { 14: 0.12, 15: 0.1, 20: -0.12, 21: -0.2 };

const INPUTS = [
  'LotSize=0.10',
  'BuyTakeProfit=600',
  'BuyStopLoss=400',
  'SellTakeProfit=600',
  'SellStopLoss=400',
  'MACD_Fast=12',
  'MACD_Slow=26',
  'RSI_Period=14',
  'UseTrailingStop=false',
];

const money = (amount: number): string => amount.toFixed(2).replace(/\B(?=(\d{3})+(?!\d))/g, ' ');

interface Deal {
  at: number;
  type: 'buy' | 'sell';
  dir: 'in' | 'out';
  price: number;
  result: number;
  note: string;
}

const COMMISSION = -0.35;

/** Entry and exit of each trade. */
function trade(seed: number): [Deal, Deal][] {
  const chance = chanceFrom(seed);
  const trades: [Deal, Deal][] = [];
  let price = 2620;
  for (let day = Date.UTC(2025, 0, 2); day < Date.UTC(2025, 11, 31); day += DAY) {
    if ([0, 6].includes(new Date(day).getUTCDay())) continue;
    for (const hour of HOURS) {
      if (chance() > 0.24) continue;
      price = Math.max(2400, price + (chance() - 0.47) * 18);
      const opened = day + hour * 60 * MINUTE + Math.floor(chance() * 55) * MINUTE;
      const [buys, wins] = [chance() < 0.58, chance() < 0.45 + (EDGE[hour] ?? 0)];
      const move = wins ? 6 : -4;
      const closed = opened + (20 + Math.floor(chance() * (wins ? 260 : 130))) * MINUTE;
      const exit = price + (buys ? move : -move);
      const [way, back] = buys ? (['buy', 'sell'] as const) : (['sell', 'buy'] as const);
      trades.push([
        { at: opened, type: way, dir: 'in', price, result: 0, note: 'Trend' },
        {
          at: closed,
          type: back,
          dir: 'out',
          price: exit,
          result: move * LOTS * OUNCES,
          note: `${wins ? 'tp' : 'sl'} ${exit.toFixed(2)}`,
        },
      ]);
    }
  }
  return trades;
}

/** The figures that the tester prints above its deals. */
function figuresOf(trades: readonly [Deal, Deal][]) {
  const results = trades.map(([, { result }]) => result + 2 * COMMISSION);
  const total = (list: readonly number[]) => list.reduce((sum, value) => sum + value, 0);
  let [balance, peak, deepest, deepestPercent] = [DEPOSIT, DEPOSIT, 0, 0];
  for (const result of results) {
    balance += result;
    peak = Math.max(peak, balance);
    if (peak - balance > deepest) [deepest, deepestPercent] = [peak - balance, ((peak - balance) / peak) * 100];
  }
  const mean = total(results) / results.length;
  const spread = Math.sqrt(total(results.map((result) => (result - mean) ** 2)) / results.length);
  return {
    netProfit: money(total(results)),
    profitFactor: (
      total(results.filter((result) => result > 0)) / -total(results.filter((result) => result < 0))
    ).toFixed(2),
    drawdown: `${money(deepest)} (${deepestPercent.toFixed(2)}%)`,
    sharpe: ((mean / spread) * Math.sqrt(results.length)).toFixed(2),
    totalTrades: String(results.length),
  };
}

/** The example report as a file for the Analyser. Another seed gives other luck. */
export function sampleReportFile(
  title = 'Example Trend 2025',
  seed = 14,
): { name: string; mimeType: string; buffer: Buffer } {
  const trades = trade(seed);
  let balance = DEPOSIT;
  const deals = trades
    .flat()
    .sort((a, b) => a.at - b.at)
    .map(({ at, type, dir, price, result, note }) => {
      balance += result + COMMISSION;
      const figures = [COMMISSION, 0, result, balance].map(money);
      return deal(timeText(at), type, dir, LOTS.toFixed(2), price.toFixed(2), ...figures, note);
    });
  const text = sampleHtml({
    period: 'M15 (2025.01.02 - 2025.12.31)',
    inputs: INPUTS,
    ...figuresOf(trades),
    deals,
  });
  return { name: `${title}.html`, mimeType: 'text/html', buffer: utf16(text) };
}
