const HOURS = { tokyo: '00:00 to 09:00', london: '08:00 to 17:00', newYork: '13:00 to 22:00' };

const session = (hours: string) =>
  `Puts the choice below into force from ${hours} server time. Off: these hours are like any others.`;
const action = (name: keyof typeof HOURS) => ({
  [`${name}Action:trade`]: `Restricts nothing: the EA trades from ${HOURS[name]} server time and outside these hours alike.`,
  [`${name}Action:noTrade`]: `No entries, grid levels or exit conditions from ${HOURS[name]} server time. Stops, targets and hedges go on.`,
});

const day = (name: string) =>
  `Off: no entries, grid levels or exit conditions on ${name}, by the server’s clock. Open trades keep stops, targets and hedges.`;

const event = (what: string) =>
  `Includes ${what} in the next fetch of the calendar. Each event adds a pause without entries.`;

export const time: Record<string, string> = {
  tradeTokyoSession: session(HOURS.tokyo),
  tradeLondonSession: session(HOURS.london),
  tradeNewYorkSession: session(HOURS.newYork),
  ...action('tokyo'),
  ...action('london'),
  ...action('newYork'),
  tradeMonday: day('Mondays'),
  tradeTuesday: day('Tuesdays'),
  tradeWednesday: day('Wednesdays'),
  tradeThursday: day('Thursdays'),
  tradeFriday: day('Fridays'),
  tradeSaturday:
    'For markets open on Saturdays, such as crypto. Off stops entries and exit conditions, but only while another time filter is on, such as a session.',
  tradeSunday:
    'On also trades when the week opens on Sunday. Off stops entries and exit conditions, but only while another time filter is on, such as a session.',
  userTimezone: 'A note for yourself: it shifts no hours. The EA goes by the broker’s server time alone.',
  closeFridayPositions:
    'Closes the EA’s trades on Friday and opens none before the next ticked day. Avoids a gap over the weekend, for better or worse.',
  fridayCloseTime:
    'Server time on Friday at which everything closes. If your broker’s trading hours end first, everything closes five minutes before their end.',
  avoidNews:
    'No entries or grid levels around the news that you fetch below; hedges still open. Without fetched events the EA trades through all news.',
  newsMinutesBefore:
    'Minutes before an event without entries, grid levels and exit conditions. Open trades are not closed: their stops must hold.',
  newsMinutesAfter:
    'Minutes after an event until the EA trades on. Longer waits for narrower spreads and misses more of the move.',
  avoidNFP: event('US non-farm payrolls'),
  avoidGDP: event('GDP figures'),
  avoidFOMC: event('meetings of the US Federal Reserve'),
  avoidCPI: event('consumer prices'),
  avoidInterest: event('interest rate decisions'),
  avoidRetail: event('retail sales'),
  useAINewsCalendar:
    'Writes the fetched events into the EA. They are not renewed: after the last one it trades through all news until you fetch and build again.',
  newsEventCount:
    'How many coming events are fetched. More keep the EA informed for longer before you have to build it again.',
  newsCurrency:
    'Whose news is fetched. Choose the currency that moves your symbol most: for gold and US indices that is USD.',
};
