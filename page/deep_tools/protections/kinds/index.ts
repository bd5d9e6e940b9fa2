import type { Protection } from '../protection';
import { breakEvenSl } from './break_even_sl';
import { buyMaxHold } from './buy_max_hold';
import { buySl } from './buy_sl';
import { consecLossPause } from './consec_loss_pause';
import { dailyLoss } from './daily_loss';
import { equityProtection } from './equity_protection';
import { gridExposureCap } from './grid_exposure_cap';
import { magicFilter } from './magic_filter';
import { sellAdxAtrGate } from './sell_adx_atr_gate';
import { timeFilter } from './time_filter';
import { trailingStop } from './trailing_stop';

/** The plan lists the protections, and the patcher writes them, in this order. Changed inputs are listed in between. */
export const FIRST: readonly Protection[] = [
  timeFilter,
  buyMaxHold,
  trailingStop,
  equityProtection,
  buySl,
  dailyLoss,
  magicFilter,
  sellAdxAtrGate,
];
export const LAST: readonly Protection[] = [breakEvenSl, consecLossPause, gridExposureCap];
