const DAYS = {
  Sun: 'Sundays',
  Mon: 'Mondays',
  Tue: 'Tuesdays',
  Wed: 'Wednesdays',
  Thu: 'Thursdays',
  Fri: 'Fridays',
  Sat: 'Saturdays',
};

export const simulator: Record<string, string> = {
  'sim-val-hours': 'Hours of the server’s clock, with commas: trades opened from 3:00 to 3:59 go with a 3.',
  'sim-val-lot': 'Every result times this: 0.5 halves gains and losses, 2 doubles both.',
  'sim-val-daily':
    'Loss of a day in the account’s currency. The trade that reaches it stays, later ones of the day go. Less leaves out more.',
  'sim-val-consec': 'Losses in a row that start the pause. Fewer pause more often.',
  'sim-val-skip': 'How many trades the pause leaves out. More miss more losses, and more gains.',
  'sim-val-hold': 'Trades that were open for fewer minutes are left out.',
  'sim-val-tp':
    'New target in pips, which the line below explains. Only gains that ran further change; nearer gives up more of them.',
  'sim-val-sl':
    'New stop in pips, explained below. Losses shrink to it, except for jumps past the old stop. Gains it would have stopped first stay: near stops look too good.',
  'sim-val-maxloss':
    'Losses above this amount, in the account’s currency, shrink to it, except for jumps past a stop. Gains that were as deep in loss stay: low looks too good.',
  'sim-val-dir': 'The side whose trades stay. All others are left out.',
  'sim-val-profit':
    'Sum of a day’s winning trades, in the account’s currency, after which the rest of the day is left out.',
  ...Object.fromEntries(
    Object.entries(DAYS).map(([day, name]) => [
      `sim-dow-${day}`,
      `Leaves out all trades that opened on ${name}, by the server’s clock.`,
    ]),
  ),
};
