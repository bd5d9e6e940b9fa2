import type { Contribution } from '../../contribution';
import { fillTemplate, inputLine, lines, SIDES } from '../../mql';
import gate from './position_cap_gate.mqh';

/** From so many open positions of a side on, whoever of our own rules opened them, conditions open none. */
export const positionCap: Contribution = {
  on: ({ form }) => form.positionManagement.maxPositions.enabled,
  inputs: ({ form }) =>
    lines(
      inputLine(
        'int',
        'MaxBuyPositions',
        form.positionManagement.maxPositions.maxBuy,
        'Open BUY positions that stop entries (not grid or hedges)',
      ),
      inputLine(
        'int',
        'MaxSellPositions',
        form.positionManagement.maxPositions.maxSell,
        'Open SELL positions that stop entries (not grid or hedges)',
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
