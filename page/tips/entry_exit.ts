const entryCode = (side: string) =>
  `Your MQL5 runs after the ${side} conditions, once per M5 bar. ${side.toLowerCase()}Signal = false drops the trade; true opens it even if they fail.`;
const exitCode = (side: string) =>
  `Your MQL5 runs after the ${side} exit conditions, once per M5 bar. exitSignal = true closes the trade, false keeps it open.`;

export const entry: Record<string, string> = {
  buyEntryManual: entryCode('BUY'),
  sellEntryManual: entryCode('SELL'),
};

export const exit: Record<string, string> = {
  buyExitManual: exitCode('BUY'),
  sellExitManual: exitCode('SELL'),
  enableBreakEven:
    'Moves the stop to the entry price once a trade has gained enough. Fewer gains turn into losses, and more trades end at about zero.',
  breakEvenActivatePts:
    'Gain in broker points at which the stop moves: on gold with two decimals, 100 are $1.00. Lower protects sooner and ends more trades early.',
  breakEvenBufferPts:
    'Broker points beyond the entry price at which the stop then stands, to cover costs. More is hit sooner; 0 is the entry price itself.',
  enableTrailingStop:
    'Lets the stop follow price, never back. Keeps part of a gain, and closes trades on setbacks that they would have survived.',
  trailingActivatePts:
    'Gain in broker points from which the stop follows: on gold with two decimals, 100 are $1.00. Until then the first stop stays.',
  trailingDistancePts:
    'Broker points between price and stop. Fewer keep more of a gain and close on smaller setbacks. More than the gain above still allows a loss.',
};
