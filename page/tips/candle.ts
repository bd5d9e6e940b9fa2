import { CANDLES_WITH } from '../strategy/timeframes';

/** The tips for one checkpoint of the candle monitoring. All three have the same settings. */
const checkpoint = (percent: keyof typeof CANDLES_WITH): Record<string, string> => ({
  [`monitorAt${percent}`]: `Judges the EA’s oldest trade when ${percent}% of a reference candle has passed: once, not in every candle. Works with a reference of ${CANDLES_WITH[percent][0]} or longer.`,
  [`profitAt${percent}`]: `At ${percent}% of the candle, a trade that has earned this much, in the account’s currency, closes. Higher lets gains run on.`,
  [`lossAt${percent}`]: `At ${percent}% of the candle, a trade at this result or worse closes. Type a minus: without it, trades close that earn less than that.`,
  [`minBodyAt${percent}`]: `Smallest body of the reference candle at ${percent}% of its time, in broker points. Higher closes more trades as too slow.`,
  [`maxBodyAt${percent}`]: `Largest body of the reference candle at ${percent}% of its time, in broker points. Lower closes more trades as overstretched.`,
  [`minMoveAt${percent}`]: `Would be the least way from the entry at ${percent}% of the candle, in broker points.`,
  [`trailAt${percent}`]: `Broker points from price to the stop that is set at ${percent}% of the candle. Fewer keep more of a gain and are hit sooner.`,
});

export const candle: Record<string, string> = {
  'sw-candle':
    'Puts the timing and the patterns below into the EA. Monitoring has a switch of its own and works without this one.',
  candleEntryTiming:
    'When entries may open. The EA looks at the start of each M5 bar, so the middle of a candle needs M30 or longer, its end H1 or longer.',
  candleExitTiming:
    'When exit conditions may close a trade. The middle of a candle needs a reference of M30 or longer, its end H1 or longer.',
  candleTimingTimeframe:
    'The candle whose progress counts for timing and monitoring. On M30 its end and the checkpoints at 25% and 75% never come: they need H1 or longer.',
  enableCandleMonitoring:
    'Judges the EA’s oldest trade once at each checkpoint below, and closes it by the rules there before exit conditions would.',
  monitorContinuous: 'Would judge trades on every tick.',
  enableProfitMonitoring:
    'Closes a trade whose profit or loss has reached its limit at a checkpoint. Between checkpoints, and after the last one, it does not look.',
  enableBodyMonitoring:
    'Closes a trade when the candle’s body is too small or too large at a checkpoint. Tick below which of the two counts.',
  exitIfBodyTooSmall:
    'Closes a trade, winning or losing, when the candle has moved less than the minimum at a checkpoint.',
  exitIfBodyTooLarge:
    'Closes a trade, winning or losing, when the candle has moved more than the maximum at a checkpoint.',
  enablePriceMovement: 'Would close trades that have not moved far enough from their entry.',
  enableProgressiveTrailing:
    'Moves the stop behind price at each checkpoint, only ever closer. Between checkpoints, and after the last one, it stays where it is.',
  enablePartialClose:
    'Closes a part of a trade at the 50% checkpoint once it has earned enough. Keeps part of the gain; the rest can win or lose less.',
  partialClosePercent:
    'Share of the trade that closes, in percent of its lots. Where that is less than your broker’s smallest lot, nothing closes.',
  partialCloseProfitMin:
    'Profit in the account’s currency that a trade needs for it. Higher takes the partial profit from fewer trades.',
  ...checkpoint(25),
  ...checkpoint(50),
  ...checkpoint(75),
};
