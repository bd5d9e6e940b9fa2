import type { Trade } from '../../report_analysis/types';

/** How the strategy trades its two sides. The plan, the template and the patched source are made from it. */
export interface Profile {
  buys: Trade[];
  sells: Trade[];
  buyWins: Trade[];
  buyLosses: Trade[];
  sellWins: Trade[];
  sellLosses: Trade[];
  /** Shares of winners, from 0 to 1. */
  buyWR: number;
  sellWR: number;
  buyPnL: number;
  sellPnL: number;
  /** Minutes; 0 where there are none. */
  avgBuyWinHold: number;
  avgBuyLossHold: number;
  isScalper: boolean;
  isTrendFollower: boolean;
  holdsThruDrawdown: boolean;
  buyNeedsProtection: boolean;
  maxHoldProtectMin: number;
  maxLossDollar: number;
  blockHours: number[];
  /** Points; 0 for a scalper. */
  trailAct: number;
  trailDist: number;
  /** The trades entered in each hour, from 0 to 23. */
  _byHour: { n: number; wins: number; net: number }[];
}
