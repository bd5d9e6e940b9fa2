export const virar: Record<string, string> = {
  'sw-brainv4':
    'Lets our service’s market view change lots and stops and hold back entries. It has no effect in the Strategy Tester.',
  'b4-interval':
    'Seconds between two requests for the market view. Fewer are fresher; while the service is silent, each can hold the EA up for 10 s.',
  'b4-warmup': 'Minutes after each start of the EA in which the market view changes no trade.',
  'b4-min-conf': 'Would ignore a market view that is less sure of itself.',
  'b4-dd-thresh':
    'Fall from the highest equity since the EA’s start, in percent, from which lots shrink to about 60%; from twice that to about 25%. Lower acts sooner.',
  'b4-apply-lot':
    'Scales fixed lots, grid levels and hedges by the market view, up to 1.25 times. Entries sized by risk keep their lot.',
  'b4-apply-sl':
    'Scales the distance of new stops by the market view. With fixed lots a wider stop loses more; sized by risk the lot shrinks.',
  'b4-apply-tp':
    'Scales the distance of new targets by the market view. A further target wins more and is reached less often.',
  'b4-block-events':
    'Opens nothing, no grid levels or hedges either, while the service warns of a major event. Open trades are not closed.',
  'b4-dd-protect':
    'Trades smaller lots during a drawdown, while {label Apply Lot Multiplier} is on. Entries sized by risk keep their lot.',
  'b4-log-journal': 'Writes what the market view did to each trade into the terminal’s journal. It changes no trade.',
};
