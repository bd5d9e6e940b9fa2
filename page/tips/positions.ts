const spacing = (side: string) =>
  `What a ${side} level’s spacing counts: the symbol’s own unit, or what one lot loses between two levels, in the account’s currency.`;
const most = (side: string) =>
  `No entry by ${side} conditions while this many ${side} positions are open. Grid levels and hedges are counted, but still open.`;

export const positions: Record<string, string> = {
  enableMaxPositions:
    'Refuses entries by conditions while the grid or hedges fill a side. It does not stop grid levels or hedges.',
  maxBuyPositions: most('BUY'),
  maxSellPositions: most('SELL'),
  enableGridTrading:
    'As long as a trade is open, opens more as price moves against it. A small recovery then pays, but a move that goes on loses on every level.',
  buyGridSpacingMethod: spacing('BUY'),
  sellGridSpacingMethod: spacing('SELL'),
  enableGridExposureCap:
    'With the grid on: while open losses reach the limit, no trade opens, no hedge either, and exit conditions wait. Nothing is closed.',
  gridMaxFloatingLoss:
    'Sum of the open losses, in the account’s currency; open profits are not set against them. Lower ends the grid with fewer levels.',
};
