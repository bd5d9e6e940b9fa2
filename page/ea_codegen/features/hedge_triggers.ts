import { always, type Feature } from '../feature';
import { input, lines } from '../mql';
import template from './hedge_triggers.mqh';

/**
 * Shared by what opens hedges and what closes them. The form names its settings after the hedge, the inputs after the
 * losing side.
 */
export const hedgeTriggers: Feature = {
  on: ({ form: { positionManagement } }) =>
    positionManagement.hedging.enabled ||
    positionManagement.buyHedgeExit.enabled ||
    positionManagement.sellHedgeExit.enabled,
  inputs: ({ form }) => {
    const { sellHedgeTriggerLoss, buyHedgeTriggerLoss } = form.positionManagement.hedging;
    return lines(
      '//--- Hedging Settings',
      input(
        'double',
        'BuyHedgeTriggerLoss',
        sellHedgeTriggerLoss || 100,
        'BUY loss in account currency that opens a SELL hedge; 5x this closes a BUY hedge (0 = off)',
      ),
      input(
        'double',
        'SellHedgeTriggerLoss',
        buyHedgeTriggerLoss || 100,
        'SELL loss in account currency that opens a BUY hedge; 5x this closes a SELL hedge (0 = off)',
      ),
    );
  },
  functions: always(template),
};
