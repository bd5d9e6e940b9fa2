import { always, type Feature } from '../feature';
import { input, inputGroup, lines } from '../mql';
import template from './trade_management.mqh';

/** In every source, so that a preset can switch the rules on without a new build. */
export const tradeManagement: Feature = {
  title: 'TRADE MANAGEMENT',
  inputs: ({
    form: {
      tradeManagement: { breakEven, trailingStop, buyMaxHold },
    },
  }) =>
    lines(
      inputGroup('Break-Even SL'),
      input('bool', 'UseBreakEven', breakEven.enabled, 'Move the stop to the open price'),
      input('int', 'BreakEvenActivatePts', breakEven.activatePts, 'Broker points of profit that do so'),
      input('int', 'BreakEvenBufferPts', breakEven.bufferPts, 'Broker points beyond the open price'),
      inputGroup('Trailing Stop'),
      input('bool', 'UseTrailingStop', trailingStop.enabled, 'Let the stop follow the price'),
      input('double', 'TrailingActivatePts', trailingStop.activatePts, 'Broker points of profit that start it'),
      input('double', 'TrailingDistancePts', trailingStop.distancePts, 'Broker points behind the price'),
      inputGroup('BUY Max-Hold Protection'),
      input('bool', 'UseBuyMaxHold', buyMaxHold.enabled, 'Close a BUY that has been losing for too long'),
      input('int', 'BuyMaxHoldMinutes', buyMaxHold.maxMinutes, 'Minutes held, together with'),
      input('double', 'BuyMaxHoldLossUSD', buyMaxHold.maxLossUSD, 'Floating loss in account currency'),
    ),
  functions: always(template),
  steps: {
    tick: always('ManageBreakEven();\nManageTrailingStops(); // Trailing stop\nCheckBuyMaxHold();'),
  },
};
