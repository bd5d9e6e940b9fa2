/** What the forms' figures come to for the hedges of an Expert Advisor. A hedge is named after its own side. */
import { CONTROLS } from './all_controls';
import type { Strategy } from './read_strategy';
import { OTHER_SIDE, SIDES, type Side, tradedSides } from './sides';

/** How far away a hedge has its stop, in the symbol's unit. The forms have no setting for it, only the EA's inputs. */
export const HEDGE_STOP = 1600;

type Hedging = Strategy['positionManagement']['hedging'];

/** Of 0 nothing could be told. */
export const triggerLoss = (hedging: Hedging, side: Side): number =>
  hedging[`${side}HedgeTriggerLoss`] || Number(CONTROLS[`${side}HedgeTriggerLoss`].value);

/** The volume of each hedge, in percent of what it protects: one setting serves both sides. */
export const hedgePercent = ({ sellLotPct }: Hedging): number => sellLotPct || Number(CONTROLS.sellHedgeLotSize.value);

/** The loss of one trade that opens a hedge; nothing where none opens. */
export function hedgedLoss(strategy: Strategy, side: Side): number | undefined {
  const { hedging } = strategy.positionManagement;
  const whole = triggerLoss(hedging, side);
  if (hedging.method === 'fixedLoss' || hedging[`${side}LossMode`] === 'cumulative') return whole;
  // Any entry condition stands for an indicator reversal.
  if (strategy[`${side}EntryConditions`].length) return whole / 2;
  return hedging.method === 'both' ? whole : undefined;
}

/** The sides on which hedges can open. */
export const hedgeSides = (strategy: Strategy): Side[] =>
  SIDES.filter(
    (side) =>
      strategy.positionManagement.hedging.enabled &&
      tradedSides(strategy.dir).includes(OTHER_SIDE[side]) &&
      (hedgedLoss(strategy, side) ?? 0) > 0,
  );
