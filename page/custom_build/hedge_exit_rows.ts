/** The rows that say when a hedge is closed again: condition rows with one timeframe each. */

import { byId } from '../base/dom';
import { publish } from '../base/publish';
import type { Side } from '../strategy/records';
import { buildRow } from './condition_row';

declare global {
  interface PageNames {
    /** The last number given to a hedge exit row of each side. */
    buyHedgeExitConditionCount: number;
    sellHedgeExitConditionCount: number;
    addBuyHedgeExitCondition: () => void;
    addSellHedgeExitCondition: () => void;
  }
}

const add = (side: Side) => () =>
  byId(`${side}HedgeExitConditions`)?.append(buildRow(`${side}HedgeExit`, ++window[`${side}HedgeExitConditionCount`]));

export function loadHedgeExitRows(): void {
  publish({
    buyHedgeExitConditionCount: 0,
    sellHedgeExitConditionCount: 0,
    addBuyHedgeExitCondition: add('buy'),
    addSellHedgeExitCondition: add('sell'),
  });
}
