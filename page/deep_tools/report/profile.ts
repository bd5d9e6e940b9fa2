import { avg, sum } from '../../base/format';
import { together } from '../../mql_tools/source/findings/gates';
import { type Growth, growingLots } from '../../report_analysis/figures/growing_lots';
import { type Tally, tally, winShare, worthLeavingOut } from '../../report_analysis/figures/tally';
import { byHour } from '../../report_analysis/figures/times';
import { highRisk } from '../../report_analysis/pages/warnings';
import { isBuy, isLoss, isWin, lostOnPrice, wonOnPrice } from '../../report_analysis/trade';
import type { Analysis, Trade } from '../../report_analysis/types';
import { blockedHours } from './blocked_lists';
import { shareOfDeposit } from './deposit';
import { pointOf } from './price_units';

/** How the strategy trades its two sides. The plan, the template and the patched source are made from it. */
export interface Profile {
  buys: Trade[];
  sells: Trade[];
  buyWins: Trade[];
  buyLosses: Trade[];
  sellWins: Trade[];
  sellLosses: Trade[];
  /** BUY trades against which the price went: what a stop, or a limit on the floating loss, would meet. */
  buyFalls: Trade[];
  /** A sentence when half of the account was lost on the way: then nothing of the strategy is to be kept as it is. */
  highRisk: string | false;
  /** Shares of winners, from 0 to 1. */
  buyWR: number;
  sellWR: number;
  buyPnL: number;
  sellPnL: number;
  /** Minutes; 0 without such trades. */
  avgBuyWinHold: number;
  avgBuyLossHold: number;
  isScalper: boolean;
  isTrendFollower: boolean;
  holdsThruDrawdown: boolean;
  buyNeedsProtection: boolean;
  maxHoldProtectMin: number;
  maxLossDollar: number;
  /** Hours that lost, and those that were blocked in the backtest already. */
  blockHours: number[];
  /** Points; 0 where the stop should not follow the price. */
  trailAct: number;
  trailDist: number;
  /** How the lots grow from one open trade to the next. */
  growth: Growth | undefined;
  /** The trades entered in each hour, from 0 to 23. */
  _byHour: { n: number; wins: number; net: number }[];
}

const averageHold = (trades: readonly Trade[]): number => avg(trades.map(({ hold_min }) => hold_min));
const net = (trades: readonly Trade[]): number => sum(trades.map(({ pnl }) => pnl));
const isToxic = (hour: Tally): boolean => hour.n >= 5 && winShare(hour) < 0.25 && hour.net < 0;

const LONG_HOLD = 120;

/**
 * The distances of a trailing stop in points; 0 where none is proposed. A scalper's winners are closed before a stop
 * could follow them, and several symbols have no common point.
 */
function trailing(report: Pick<Analysis, 'trades' | 'summary'>, isScalper: boolean) {
  if (isScalper || report.summary._severalSymbols) return { trailAct: 0, trailDist: 0 };
  const move = avg(report.trades.filter(wonOnPrice).map((trade) => trade.move)) / pointOf(report);
  return { trailAct: Math.round(Math.max(100, 0.4 * move)), trailDist: Math.round(Math.max(60, 0.2 * move)) };
}

/** The least loss at which a BUY that is held too long is closed. On a small account, 200 would be more than any loses. */
const LEAST_LOSS = 200;

export function profileOf(report: Pick<Analysis, 'trades' | 'summary' | 'settings'>): Profile {
  const { trades, settings, summary } = report;
  const [buys, sells] = [trades.filter(isBuy), trades.filter((trade) => !isBuy(trade))];
  const [buyWins, buyLosses] = [buys.filter(isWin), buys.filter(isLoss)];
  const [winHold, lossHold] = [averageHold(buyWins), averageHold(buyLosses)];
  const buyWR = winShare(tally(buys));
  const isScalper = buyWR > 0.9 && winHold < 30;
  const hours = byHour(trades);
  const buyFalls = buys.filter(lostOnPrice);
  const averageFall = buyFalls.length
    ? Math.abs(avg(buyFalls.map(({ price_pnl }) => price_pnl)))
    : shareOfDeposit(summary, 0.1);
  return {
    ...{ buys, sells, buyWins, buyLosses, buyFalls, buyWR, isScalper },
    highRisk: highRisk(trades, summary),
    sellWins: sells.filter(isWin),
    sellLosses: sells.filter(isLoss),
    sellWR: winShare(tally(sells)),
    buyPnL: net(buys),
    sellPnL: net(sells),
    avgBuyWinHold: winHold,
    avgBuyLossHold: lossHold,
    isTrendFollower:
      winHold > LONG_HOLD && winShare(tally(trades.filter(({ hold_min }) => hold_min >= LONG_HOLD))) > 0.7,
    // Without a winner there is nothing to compare with.
    holdsThruDrawdown: buyWins.length > 0 && lossHold > 3 * winHold,
    buyNeedsProtection: buyLosses.length > 0 && lossHold > 60,
    maxHoldProtectMin: Math.round(Math.max(3 * winHold, 120)),
    maxLossDollar: Math.max(Math.round(averageFall / 4), Math.min(LEAST_LOSS, shareOfDeposit(summary, 0.02))),
    blockHours: together(
      blockedHours(settings),
      worthLeavingOut(hours, isToxic).map(({ key }) => key),
    ),
    ...trailing(report, isScalper),
    growth: growingLots(trades),
    _byHour: hours,
  };
}
