export const manual: Record<string, string> = {
  manualGlobalVars:
    'Your MQL5 outside all functions. What you declare here can be used in every other code box and keeps its value between ticks.',
  manualOnInit:
    'Runs when the EA starts, and again after its inputs or the chart’s timeframe change. return INIT_FAILED; keeps it from trading.',
  manualPreTrade:
    'Runs before each entry by conditions, not before grid levels or hedges. return false; drops the trade; sl and tp can be changed.',
  manualOnDeinit:
    'Runs when the EA stops: taken off its chart, the terminal closed, inputs changed. Release here what you created at the start.',
};
