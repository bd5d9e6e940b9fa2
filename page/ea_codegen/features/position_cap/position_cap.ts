import type { Contribution } from '../../contribution';
import { fillTemplate, inputLine, lines, SIDES } from '../../mql';
import gate from './position_cap_gate.mqh';

/** Conditions open no trade once a side has as many positions as the form allows, whichever rules opened them. */
export const positionCap: Contribution = {
  on: ({ form }) => form.positionManagement.maxPositions.enabled,
  inputs: ({ form }) =>
    lines(
      inputLine(
        'int',
        'MaxBuyPositions',
        form.positionManagement.maxPositions.maxBuy,
        'Entries stop at so many open BUYs (grid and hedges go on)',
      ),
      inputLine(
        'int',
        'MaxSellPositions',
        form.positionManagement.maxPositions.maxSell,
        'Entries stop at so many open SELLs (grid and hedges go on)',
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
