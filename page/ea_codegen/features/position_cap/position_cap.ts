import type { Contribution } from '../../contribution';
import { fillTemplate, inputLine, lines, SIDES } from '../../mql';
import gate from './position_cap_gate.mqh';

/** The most positions that may be open on a side, whoever of our own rules opened them. */
export const positionCap: Contribution = {
  on: ({ form }) => form.positionManagement.maxPositions.enabled,
  inputs: ({ form }) =>
    lines(
      inputLine(
        'int',
        'MaxBuyPositions',
        form.positionManagement.maxPositions.maxBuy,
        'Most BUY positions open at a time',
      ),
      inputLine(
        'int',
        'MaxSellPositions',
        form.positionManagement.maxPositions.maxSell,
        'Most SELL positions open at a time',
      ),
    ),
  steps: {
    announce: ({ form }) => {
      const { maxBuy, maxSell } = form.positionManagement.maxPositions;
      return `Print("Position Limits: BUY=${maxBuy}, SELL=${maxSell}");`;
    },
    gate: (_, side) => fillTemplate(gate, SIDES[side]),
  },
};
