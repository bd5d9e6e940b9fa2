/** Adds up the trades that the toggles leave in, capped or scaled as they say. It never runs the strategy again. */
import { madeBeyond, madeByJump } from '../../report_analysis/figures/jumps';
import { overLoss } from '../../report_analysis/figures/series_figures';
import { lostOnPrice, wonOnPrice } from '../../report_analysis/trade';
import type { Trade } from '../../report_analysis/types';
import type { ReplayedTrade, ReplayStats, Toggles } from './types';

/** Trades in the order of their entries. The texts of their times sort as times, and equal ones keep their order. */
export const entryOrder = (trades: readonly Trade[]): Trade[] =>
  trades.toSorted(({ entry_time: a }, { entry_time: b }) => (a < b ? -1 : a > b ? 1 : 0));

const SIDES = { buy: /^(buy|long)$/i, sell: /^(sell|short)$/i };

/** `pip` is the price distance in which target and stop are given; 0 leaves them out. The costs of a trade stay. */
function resultWith({ tp, sl, maxloss, lot }: Toggles, trade: Trade, pip: number): number {
  let result = trade.pnl;
  if (tp.on && wonOnPrice(trade)) result -= madeBeyond(trade, tp.val * pip);
  if (sl.on && lostOnPrice(trade)) result -= madeBeyond(trade, sl.val * pip);
  if (maxloss.on && result < 0) result = Math.max(result, madeByJump(trade) - Math.abs(maxloss.val));
  return lot.on ? result * lot.val : result;
}

/**
 * `trades` in the order of their entries. The order of the tests matters: a pause is used up only by trades that would
 * have been opened, and the trade that crosses a limit of the day stays.
 */
export function replay(trades: readonly Trade[], toggles: Toggles, pip: number): ReplayedTrade[] {
  const { hours, dow, dir, hold, consec, daily, profit } = toggles;
  const left: ReplayedTrade[] = [];
  let day = { date: '', net: 0, won: 0 };
  let streak = 0;
  let pause = 0;
  for (const trade of trades) {
    if (hours.on && hours.val.includes(trade.hour)) continue;
    if (dow.on && dow.val.includes(trade.dow)) continue;
    if (dir.on && !SIDES[dir.val].test(trade.dir)) continue;
    if (hold.on && trade.hold_min < hold.val) continue;
    if (consec.on && pause > 0) {
      pause--;
      continue;
    }
    const date = trade.date || trade.entry_time.slice(0, 10);
    if (date !== day.date) day = { date, net: 0, won: 0 };
    if (daily.on && day.net <= -Math.abs(daily.val)) continue;
    if (profit.on && day.won >= profit.val) continue;

    const result = resultWith(toggles, trade, pip);
    day.net += result;
    day.won += Math.max(result, 0);
    if (result >= 0) streak = 0;
    else if (consec.on && ++streak >= consec.max) {
      pause = consec.skip;
      streak = 0;
    }
    left.push({ ...trade, _adjPnl: result });
  }
  return left;
}

export function replayStats(results: readonly number[], deposit: number): ReplayStats {
  let [wins, losses, won, lost, deepest] = [0, 0, 0, 0, 0];
  let [balance, peak, wiped] = [deposit, deposit, false];
  for (const result of results) {
    if (result > 0) {
      wins++;
      won += result;
    } else if (result < 0) {
      losses++;
      lost -= result;
    }
    balance += result;
    peak = Math.max(peak, balance);
    deepest = Math.max(deepest, (peak - balance) / peak);
    wiped ||= balance <= 0;
  }
  return {
    n: results.length,
    wins,
    losses,
    profit: won - lost,
    wr: results.length ? wins / results.length : 0,
    pf: overLoss(won, lost),
    maxDD: Math.min(deepest * 100, 100),
    avgWin: wins ? won / wins : 0,
    avgLoss: losses ? lost / losses : 0,
    wiped,
  };
}
