import { always, type Contribution } from '../../contribution';
import { BOTH } from '../../mql';
import template from './reversals.mqh';

/** Lets a strategy turn round also where an account cannot hold BUY and SELL together. */
export const reversals: Contribution = {
  on: ({ form, strategy }) =>
    form.dir === 'BOTH' &&
    (BOTH.some((side) => strategy.exit[side].parts.length > 0) || form.buyExitManual + form.sellExitManual !== ''),
  globals: always('int refusedTurn = -1; // the direction of an entry that our other side keeps out; -1 for none'),
  functions: always(template),
  steps: {
    turn: always('TurnRound();'),
    forget: always('refusedTurn = -1;'),
    refused: always(
      'if(result.retcode == TRADE_RETCODE_HEDGE_PROHIBITED && SelectOwnPosition()) refusedTurn = orderType;',
    ),
  },
};
