import { always, type Feature } from '../feature';
import factors from './virar_factors.mqh';
import gate from './virar_gate.mqh';

/** The calls into the Virar module; without the module no trace of it stands in the source. */
export const virar: Feature = {
  on: ({ form }) => form.virarModule !== '',
  title: 'VIRAR INTELLIGENCE',
  functions: ({ form }) => form.virarModule,
  steps: {
    init: always('Brain_OnInit();'),
    deinit: always('Brain_OnDeinit();'),
    tradeTransaction: always('Brain_OnTradeTransaction(trans, request, result);'),
    tick: always('Brain_OnTick();'),
    gate: always(gate),
    factors: always(factors),
    opened: always('Brain4_StateSave(result.order, result.deal, direction);'),
  },
};
