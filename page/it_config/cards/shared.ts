/** Panels that the v3 and v4 cards share. Each card has its own control, and often its own start value. */
import { list, number, only, onOff, type Panel, type Row, TIMEFRAMES, type Timeframe, text, under } from './model';

/** Help texts that stand on both cards. */
export const TIPS = {
  account:
    'A change here reaches all five books at once. More risk moves gains and losses alike; tighter limits save more and miss more recoveries.',
  stops:
    'Moves the stop once a trade is on its way. Earlier protection ends more trades at about zero; later protection gives back more of an open profit.',
};

/**
 * Builds a new panel on each call, so one card's added rows never show up in another's. `extra`
 * lands between the session statistics and the speed report: `telemetry(a, b)` gives eleven rows,
 * with `a` ninth, `b` tenth and the speed report last; without arguments there are nine. Title,
 * tip and foot stay the same whatever is passed, so added rows have to fit the tip's promise about
 * statistics and reports. The names of the fixed rows are keys of `TREND_TIPS`; if one is renamed
 * here alone, `tipOf` finds no text for it and returns undefined.
 */
export const telemetry = (...extra: Row[]): Panel => ({
  title: 'Engine and telemetry',
  tip: 'Order handling, the pause around the daily break, and what the engine records. Statistics and reports change no trade.',
  foot: 'Times are your broker’s server time.',
  rows: [
    number('Inp_AI_Deviation', '50', 'Accepted slippage', 'pts'),
    text('Inp_SQZ_RollGuard_From', '22:45', 'Rollover pause from'),
    text('Inp_SQZ_RollGuard_To', '23:00', 'Rollover pause until'),
    onOff('Inp_PM_SeedFromHistory', false, 'Learn patterns from history at the start'),
    onOff('Inp_StatusV2', true, 'Status panel on the chart'),
    onOff('Inp_V3_EN_AuditCSV', false, 'Write every entry decision to a file'),
    number('Cohort_PerTrade_BufferSize', '200', 'Trades kept for statistics'),
    number('Cohort_PerSession_RetentionDays', '30', 'Session statistics kept for', 'days'),
    ...extra,
    number('Latency_DumpEveryTicks', '10000', 'Speed report every', 'ticks'),
  ],
});

/**
 * Bare rows instead of a panel, so a card has to place them in a panel of its own. This is one
 * array made at load, not a function like its neighbours: spreading it copies the list but still
 * shares the row objects, so changing a row in place would change it for every user. By their tips
 * the last limit builds on the second: the stochastic marks exhaustion only in a move that is
 * already extended, and falls mirror it, so 85 for a rise means 15 for a fall.
 */
export const phaseClassifier: Row[] = [
  number('Inp_V3_PH_AdxFloor', '18.0', 'A trend needs an ADX of'),
  number('Inp_V3_PH_ExtendATR', '2.0', 'Extended when off its EMA by', 'ATR'),
  number('Inp_V3_PH_HistSlopeCut', '0.10', 'Momentum slope that counts', 'ATR'),
  number('Inp_V3_PH_StochExtreme', '85.0', 'Stochastic blow-off at'),
];

/** `shared` is the condition under which the common distances have an effect: books of v4 can have their own. */
export const trailingStop = (on: boolean, shared?: Pick<Row, 'needs' | 'when'>): Panel => ({
  title: 'Trailing stop',
  master: true,
  rows: [
    onOff('UseTrailingStop', on, 'Trailing stop'),
    list('Inp_TrailMode', '1', 'Distances in', [
      ['0', 'absolute points'],
      ['1', 'ATR / stop-scaled'],
    ]),
    list('Inp_TrailSide', '2', 'Trades to trail', [
      ['0', 'buy only'],
      ['1', 'sell only'],
      ['2', 'both'],
    ]),
    ...only(
      'Inp_TrailMode=1',
      { ...number('Inp_TrailAct_K', '0.10', 'Starts at a gain of', '× stop'), ...shared },
      { ...number('Inp_TrailDst_K', '0.06', 'Follows at', '× stop'), ...shared },
    ),
    ...only(
      'Inp_TrailMode=0',
      number('TrailingActivatePts', '100.0', 'Starts at a gain of', 'pts'),
      number('TrailingDistancePts', '60.0', 'Follows at', 'pts'),
    ),
  ],
});

/** `trades` is the condition under which a book trades. */
export const trailPerTimeframe = (trades: (tf: Timeframe) => string, off?: Timeframe): Panel => ({
  title: 'Trail per timeframe',
  tip: 'Only matters while “Trailing stop” is on. A book without the trail wins more on long moves and gives back more on short ones.',
  foot: 'Which books the trailing stop serves.',
  rows: TIMEFRAMES.flatMap((tf) =>
    under(`UseTrailingStop ${trades(tf)}`, onOff(`Inp_Trail_${tf}`, tf !== off, `Trail the ${tf} book`)),
  ),
});
