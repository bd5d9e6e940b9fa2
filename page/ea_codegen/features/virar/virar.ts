import { always, type Contribution } from '../../contribution';
import { lines } from '../../mql';
import { extraOrders } from '../extra_orders/extra_orders';
import extraOrder from './virar_extra_order.mqh';
import factors from './virar_factors.mqh';
import gate from './virar_gate.mqh';
import hedge from './virar_hedge.mqh';

/** The calls into the Virar module; without the module no trace of it stands in the source. */
export const virar: Contribution = {
  on: ({ form }) => form.virarModule !== '',
  functions: (c) => lines(c.form.virarModule, extraOrders.on!(c) && extraOrder),
  steps: {
    init: always('Brain_OnInit();'),
    deinit: always('Brain_OnDeinit();'),
    tradeTransaction: always('Brain_OnTradeTransaction(trans, request, result);'),
    tick: always('Brain_OnTick();'),
    gate: always(gate),
    factors: always(factors),
    gridLevel: always(`if(!AdjustExtraOrder(request, StringFormat("Grid %s tier %d", direction, level.tier)))
{
    // An event is a pause: a level that the price passes meanwhile waits until the price comes back
    level.isWaiting = IsOrderPaused(request) || (Brain_BlockOnEvents && g_Brain.block_entries);
    return;
}
level.targetScale = Brain_GetTPMultiplier();`),
    hedge: always(hedge),
    extraOrderOpened: always(
      'Brain4_StateSave(result.order, result.deal, request.type == ORDER_TYPE_BUY ? "BUY" : "SELL");',
    ),
    opened: always('Brain4_StateSave(result.order, result.deal, direction);'),
  },
};
