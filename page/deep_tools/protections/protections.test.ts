/*
 * Patches MQL5 sources with the protections, runs them bar by bar and compares the resulting
 * deals, stops and printed lines with expected text. The author's source is patched once with
 * every protection, and most tests share that text, so each run starts from `OFF` and switches on
 * only what it examines. A `Plan` input says when to try a trade, the bars set the price, and
 * `deals` or `told` turn the events into short lines. An entry that a protection blocks shows only
 * by its absence from that list. Other tests alter a source before or after patching, or compare
 * advice without running anything.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Bar, runExpert } from '../../../tools/mql5_check';
import { deals, quiet, runTrial, sourceForTrials, storyteller, told } from '../../ea_codegen/testing';
import { addTrail, callTrail } from '../../mql_tools/optimiser/edits/trailing_stop';
import { SourceView } from '../../mql_tools/source/reading/view';
import { insights } from '../../report_analysis/figures/insights';
import { stopAnalysis, stopLoss, stopRecs } from '../../report_analysis/pages/tpsl';
import { plain } from '../../report_analysis/testing/plain';
import { buySl } from './kinds/buy_sl';
import { expertOf } from './plan';
import authors from './testing/expert.mqh';
import { found, protect } from './testing/protect';

type Inputs = Record<string, string | number | boolean>;

/** All stand in the source. A story switches on what it tells of. */
const OFF: Inputs = {
  EnableTimeFilter: false,
  UseBuyMaxHold: false,
  UseTrailingStop: false,
  UseEquityProtection: false,
  BuyHardSL_Pts: 0,
  EnableDailyLossLimit: false,
  UseADXSellGate: false,
  UseATRSellGate: false,
  UseBreakEven: false,
  UseConsecLossPause: false,
  UseGridExposureCap: false,
};
/**
 * Open, high, low and close are equal, so a bar has a single price and a stop can be met only
 * there. With bars of 60 minutes the position in the list is the hour: in `at(2000, 2000, 1979)`
 * the price is 1979 at 02:00.
 */
const at = (...prices: number[]): Bar[] => prices.map((price) => [price, price, price, price]);
const rising = at(...Array.from({ length: 80 }, (_, hour) => 1900 + 2 * hour));
/**
 * 200 points are 2.00 in the price of gold, so a BUY at 2000 is closed at 1998. The many entries
 * make a pause visible as a gap in the deals.
 */
const STOPPED = { BuyHardSL_Pts: 200, Plan: 'BUY 01:00,BUY 03:00,BUY 05:00,BUY 06:00,BUY 07:00' };
/**
 * The price falls to 1998 at 02:00 and 04:00 only, so the BUYs of 01:00 and 03:00 each lose 20
 * with 0.1 lots. Together that is the 40 of the daily limit. As two losses in a row they start a
 * pause of 90 minutes, until 05:30: the BUY of 05:00 is missing, that of 06:00 goes through.
 */
const losing = at(2000, 2000, 1998, 2000, 1998, 2000, 2000, 2000, 2000);

/** One bar an hour from midnight on. */
const STORIES: [name: string, inputs: Inputs, bars: Bar[], ...expected: string[]][] = [
  ['none', { Plan: 'BUY 01:00,SELL 02:00' }, quiet(4), '01:00 in buy 0.1 2000', '02:00 in sell 0.1 2000'],
  [
    'blocked hours',
    {
      EnableTimeFilter: true,
      BlockedHours: '1, 03,04:xx, 12',
      Plan: 'BUY 01:00,BUY 02:00,BUY 03:00,BUY 04:00,SELL 11:00,BUY 12:00',
    },
    quiet(15),
    '02:00 in buy 0.1 2000',
    '11:00 in sell 0.1 2000',
  ],
  [
    'a BUY that is held too long and loses too much',
    { UseBuyMaxHold: true, BuyMaxHoldMinutes: 120, BuyMaxLossUSD: 200, Plan: 'BUY 01:00,SELL 01:00' },
    at(2000, 2000, 1979, 1981, 1979, 1979),
    '01:00 in buy 0.1 2000',
    '01:00 in sell 0.1 2000',
    '04:00 out sell 0.1 1979',
  ],
  [
    'a stop that follows the price',
    { UseTrailingStop: true, TrailingActivatePts: 300, TrailingDistancePts: 100, Plan: 'BUY 01:00,SELL 08:00' },
    at(2000, 2000, 2002.9, 2003, 2002.5, 2006, 2005.5, 2004.9, 2000, 1997, 1996, 1998),
    '01:00 in buy 0.1 2000',
    '07:00 out sell 0.1 2004.9',
    '08:00 in sell 0.1 2000',
    '11:00 out buy 0.1 1998',
  ],
  [
    'a stop at the open price',
    { UseBreakEven: true, BreakEvenActivatePts: 150, Plan: 'BUY 01:00,SELL 05:00' },
    at(2000, 2000, 2001.49, 2001.5, 1999, 2000, 1998.5, 2001),
    '01:00 in buy 0.1 2000',
    '04:00 out sell 0.1 1999',
    '05:00 in sell 0.1 2000',
    '07:00 out buy 0.1 2001',
  ],
  [
    'equity far below the balance',
    { UseEquityProtection: true, Lots: 1, Plan: 'BUY 01:00,BUY 03:00,BUY 05:00' },
    at(2000, 2000, 1975, 1975, 1976, 1976),
    '01:00 in buy 1 2000',
    '05:00 in buy 1 1976',
  ],
  [
    'a stop for a BUY, none for a SELL',
    { ...STOPPED, Plan: 'BUY 01:00,SELL 01:00' },
    at(2000, 2000, 1998.01, 1998, 2010),
    '01:00 in buy 0.1 2000',
    '01:00 in sell 0.1 2000',
    '03:00 out sell 0.1 1998',
  ],
  [
    'a limit for the day',
    { ...STOPPED, EnableDailyLossLimit: true, MaxDailyLossUSD: 40 },
    [...losing, ...quiet(18)],
    '01:00 in buy 0.1 2000',
    '02:00 out sell 0.1 1998',
    '03:00 in buy 0.1 2000',
    '04:00 out sell 0.1 1998',
  ],
  [
    'a pause after losses',
    { ...STOPPED, UseConsecLossPause: true, ConsecLossLimit: 2, ConsecLossPauseMin: 90 },
    losing,
    '01:00 in buy 0.1 2000',
    '02:00 out sell 0.1 1998',
    '03:00 in buy 0.1 2000',
    '04:00 out sell 0.1 1998',
    '06:00 in buy 0.1 2000',
    '07:00 in buy 0.1 2000',
  ],
  [
    'a cap for a grid',
    { UseGridExposureCap: true, GridMaxFloatingLoss: 30, Plan: 'BUY 01:00,BUY 02:00,BUY 03:00,BUY 04:00' },
    at(2000, 2000, 1998, 1997, 1998),
    '01:00 in buy 0.1 2000',
    '02:00 in buy 0.1 1998',
    '04:00 in buy 0.1 1998',
  ],
  [
    "somebody else's position",
    { IsLonely: true, Plan: 'STRANGER 01:00,BUY 02:00,BUY 03:00' },
    quiet(5),
    '01:00 in buy 0.1 2000',
    '02:00 in buy 0.1 2000',
  ],
];

const protectedSource = protect(authors);
for (const [name, inputs, bars, ...expected] of STORIES)
  test(`a protection at work: ${name}`, async () => {
    // A protection that found no place in the source would otherwise show only as puzzling deals
    // in its own story.
    assert.deepEqual(protectedSource.notApplied, []);
    const events = await runExpert(protectedSource.text, {
      ...{ bars, minutes: 60, inputs: { ...OFF, ...inputs } },
      settings: { symbol: 'XAUUSD', spread: 0 },
    });
    assert.deepEqual(deals(events), expected);
    // A refused order leaves no deal either, so without this check it would pass for an entry that
    // was blocked.
    assert.deepEqual(told(events, 'reject', 'reason'), []);
  });

test('a credit does not hide a drawdown: with as much as the balance, half of that is a quarter', async () => {
  const events = await runExpert(protectedSource.text, {
    ...{ bars: at(2000, 2000, 1951, 1950), minutes: 60 },
    inputs: { ...OFF, UseEquityProtection: true, Lots: 1, Plan: 'BUY 01:00,BUY 02:00,BUY 03:00' },
    settings: { symbol: 'XAUUSD', spread: 0, payments: '2024.05.06 00:30 credit 10000' },
  });
  // The credit equals the balance of 10,000, so the drawdown is measured against 20,000. At 1951
  // the first lot has lost 4,900, which is 24.5%, and the second BUY still opens. At 1950 the two
  // have lost 5,100, more than 25%, and the third does not. Measured against the balance alone,
  // equity of about 15,000 would show no drawdown at all.
  assert.deepEqual(deals(events), ['01:00 in buy 1 2000', '02:00 in buy 1 1951']);
});

/**
 * The edits run in this order, each on the view that the one before returned. The cast assumes
 * that both return a view, since the next edit and `text` need one.
 */
const trailOfOptimiser = [addTrail({ activate: 300, distance: 100 }), callTrail].reduce(
  (source, edit) => edit(source) as SourceView,
  new SourceView(authors),
);
for (const [whose, { text }] of [
  ['Blueprint', protectedSource],
  ['optimiser', trailOfOptimiser],
] as const)
  test(`of a trailing stop that the broker refuses, one line in two minutes tells: ${whose}`, async () => {
    // `$&` puts the matched line back behind the new one, so the BUY opens with a stop at 1998.
    // That stop is 7.00 from the later price of 2005, well within the freeze level of 9999 points,
    // and so moving it is refused with code 10029.
    const source = text.replace('if(!OrderSend(request,result))', 'request.sl=1998;\n   $&');
    const events = await runExpert(source, {
      ...{ bars: at(2000, ...Array(6).fill(2005)), minutes: 1 },
      inputs: { UseTrailingStop: true, TrailingActivatePts: 300, Plan: 'BUY 00:00' },
      settings: { symbol: 'XAUUSD', spread: 0, 'freeze-level': 9999 },
    });
    // The pattern removes all from the first space to the last colon, so that only the time and
    // the code are compared, whatever the wording. The gain is 500 points from 00:01 on, beyond
    // the 300 that activate the trail, yet only every second minute prints.
    assert.deepEqual(
      told(events, 'print', 'text').map((line) => line.replace(/ .*:/, '')),
      ['00:01 10029', '00:03 10029', '00:05 10029'],
    );
  });

test('the stop that BUY trades lack is the same wherever it is advised', () => {
  const { trades, summary } = found.report;
  // The figure is taken from the insights, and the card and both parts of the page must quote it.
  // A calculation of its own in one of them would fail here as soon as the two differ.
  const stop = insights(trades, summary.symbol).sugBuySL;
  assert.match(buySl.card(found, expertOf(authors)).title, new RegExp(`— ${stop} pts`));
  const page = stopAnalysis(trades, {}, summary);
  assert.match(plain(stopLoss(page)), new RegExp(`Suggested SL .*\\(${stop} in Custom Build`));
  assert.match(plain(stopRecs(page)), new RegExp(`BuyStopLossPips = ${stop} `));
});

test('a stop for a BUY is never so near that the broker refuses the order', async () => {
  const inputs = { ...OFF, BuyHardSL_Pts: 5, Plan: 'BUY 01:00' };
  // Five points below the open price of 2000.30 would be above the bid of 2000, so the stop goes
  // to 1999.99 instead. In the second case 110 points below the bid are 1998.90. Rounded down to a
  // step of 0.25 this is 1998.75, whereas the nearest step, 1999.00, would be too close.
  for (const [expected, settings] of [
    ['01:00 1999.99', { spread: 30 }],
    ['01:00 1998.75', { spread: 30, 'tick-size': 0.25, 'stops-level': 110 }],
  ] as const) {
    const trial = { bars: quiet(3), minutes: 60, inputs, settings: { symbol: 'XAUUSD', ...settings } };
    const events = await runExpert(protectedSource.text, trial);
    assert.deepEqual(told(events, 'deal', 'sl').slice(0, 1), [expected]);
  }
});

test('a loss counts for the pause though its close carries no magic number', async () => {
  // The added request never sets `magic`, so it stays 0 and the closing deal carries none. A count
  // that looked only at that deal's own number would miss the loss.
  const closing = authors.replace(
    'void OnTick()\n  {',
    `void CloseFirst()
  {
   MqlTradeRequest request={};
   MqlTradeResult  result={};
   request.action=TRADE_ACTION_DEAL;
   request.position=PositionGetTicket(0);
   request.symbol=_Symbol;
   request.volume=Lots;
   request.type=ORDER_TYPE_SELL;
   if(!OrderSend(request,result)) Print("refused ",result.retcode);
  }
void OnTick()
  {
   if(IsNow("CLOSE ")) CloseFirst();`,
  );
  const events = await runExpert(protect(closing, { consec_loss_pause: true }).text, {
    bars: at(2000, 2000, 1998, 1998, 1998),
    minutes: 60,
    inputs: { Plan: 'BUY 01:00,CLOSE 02:00,BUY 03:00,BUY 04:00', ConsecLossLimit: 1, ConsecLossPauseMin: 90 },
    settings: { symbol: 'XAUUSD', spread: 0 },
  });
  // The close at 02:00 is the one loss that the limit allows, so the pause lasts until 03:30 and
  // swallows the BUY of 03:00.
  assert.deepEqual(deals(events), ['01:00 in buy 0.1 2000', '02:00 out sell 0.1 1998', '04:00 in buy 0.1 1998']);
});

test('a restart ends no pause, nor does it forget the losses before', async () => {
  const inputs = { ...OFF, ...STOPPED, UseConsecLossPause: true, ConsecLossLimit: 2, ConsecLossPauseMin: 90 };
  // The first restart falls between the two losses, where the count of one must survive. The
  // second falls within the pause that began at 04:00. Both must give the deals of an undisturbed
  // run.
  for (const hour of ['02', '04']) {
    const closures = `2024.05.06 ${hour}:10 close 2024.05.06 ${hour}:20`;
    const settings = { symbol: 'XAUUSD', spread: 0, closures };
    const events = await runExpert(protectedSource.text, { bars: losing, minutes: 60, inputs, settings });
    assert.deepEqual(told(events, 'deal', 'entry'), [
      '01:00 in',
      '02:00 out',
      '03:00 in',
      '04:00 out',
      '06:00 in',
      '07:00 in',
    ]);
  }
});

test('an account that moves to another server is still paused, though its deals have lower numbers there', async () => {
  const isLater = "TimeCurrent() >= D'2024.05.06 02:30'";
  // From 02:30 on, between the two losses, the server has another name. The remembered number
  // `last` is raised by 1000 just once, because `higher` is static and then set to 0. Deals that
  // follow thus have lower numbers than the remembered one, as on a new server.
  const moved = protectedSource.text
    .replace('AccountInfoString(ACCOUNT_SERVER)', `(${isLater} ? "New" : "Old")`)
    .replace(
      '   if(account != ',
      `   static ulong higher = 1000;\n   if(${isLater}) last += higher;\n   if(${isLater}) higher = 0;\n$&`,
    );
  const inputs = { ...OFF, ...STOPPED, UseConsecLossPause: true, ConsecLossLimit: 2, ConsecLossPauseMin: 90 };
  const events = await runExpert(moved, {
    bars: losing,
    minutes: 60,
    inputs,
    settings: { symbol: 'XAUUSD', spread: 0 },
  });
  assert.deepEqual(told(events, 'deal', 'entry'), [
    '01:00 in',
    '02:00 out',
    '03:00 in',
    '04:00 out',
    '06:00 in',
    '07:00 in',
  ]);
});

test('a SELL waits for a trend, a BUY does not', async () => {
  // Both sides are planned for the same hour, so they meet the same market and only the gates can
  // tell them apart.
  const inputs = { ...OFF, UseADXSellGate: true, UseATRSellGate: true, Plan: 'SELL 06:00,BUY 06:00' };
  const sides = async (bars: Bar[]) => {
    const settings = { symbol: 'XAUUSD', spread: 0, warmup: 72 };
    return told(await runExpert(protectedSource.text, { bars, minutes: 60, inputs, settings }), 'deal', 'type');
  };
  assert.deepEqual(await sides(quiet(80)), ['06:00 buy']);
  assert.deepEqual(await sides(rising), ['06:00 buy', '06:00 sell']);
});

test('our own Expert Advisor opens nothing while one blocks, but trails its stops and follows its exit signals', async () => {
  const source = protect(sourceForTrials());
  assert.deepEqual(source.notApplied, []);
  const inputs = {
    ...{ EnableTimeFilter: true, BlockedHours: '6', UseADXSellGate: false, UseATRSellGate: false },
    ...{ UseTrailingStop: true, TrailingActivatePts: 300, TrailingDistancePts: 100 },
  };
  // Twelve bars of five minutes. The runs begin at 05:00, so the prices after `hour(2000)` belong
  // to 06:00 and later, when entries are blocked.
  const hour = (price: number) => Array<Bar>(12).fill([price, price, price, price]);
  const run = async (bars: Bar[], more: Inputs) =>
    deals(await runTrial(source.text, { bars, inputs: { ...inputs, ...more } }));
  assert.deepEqual(await run(quiet(30), { Entries: 'BUY 05:55,SELL 06:10,BUY 07:00', Exits: '06:30' }), [
    '05:55 in buy 0.1 2000.2',
    '06:30 out sell 0.1 2000',
    '07:00 in buy 0.1 2000.2',
  ]);
  // From 2000.20 to 2005 the BUY gains 480 points, more than the 300 needed, and its stop moves to
  // 100 points below the price. The fall to 2003 then closes it, all within the blocked hour.
  assert.deepEqual(await run([...hour(2000), ...at(2005, 2003)], { Entries: 'BUY 05:55' }), [
    '05:55 in buy 0.1 2000.2',
    '06:05 out sell 0.1 2003',
  ]);
});

test('a grid of ours adds nothing while one blocks, nor for what the price passed meanwhile', async () => {
  const own = sourceForTrials({ positionManagement: { gridTrading: { enabled: true } } });
  const { text } = protect(own, { time_filter: true, grid_exposure_cap: true });
  const tier = { Count: 2, Spacing: 30, LotSize: 0.1, TP1: 50, TP1Pct: 100 };
  // The tier's values become inputs such as `BuyGridTier1Count`. The other two tiers are set to 0,
  // so that every grid order comes from the first.
  const common = {
    ...{ Entries: 'BUY 05:00', BuyGridTier2Count: 0, BuyGridTier3Count: 0 },
    ...Object.fromEntries(Object.entries(tier).map(([name, value]) => [`BuyGridTier1${name}`, value])),
  };
  const tell = storyteller(text, common);
  const hour = (price: number) => Array<number>(60).fill(price);
  // The bar at 22 closes the grid order at its target, 50 above -28, although hour 6 is blocked.
  // The price then reaches -59 during the block and is still there at 07:00, which adds nothing.
  // Only after it has risen to -57 and fallen to -59 again, at 07:03, does the next order open.
  await tell([0, ...hour(-29), 22, ...hour(-59), -57, -59], { BlockedHours: '6' }, [
    '05:01 buy 0.1 -28 Grid_BUY_T1',
    '06:01 sell 0.1 22 [tp]',
    '07:03 buy 0.1 -58 Grid_BUY_T1',
  ]);
  // No hour is blocked here. The fall to -59 reaches the second level, but by then the floating
  // loss is beyond the cap of 50, so the first grid order remains the only one.
  await tell([0, ...hour(-29), ...hour(-59)], { BlockedHours: '', GridMaxFloatingLoss: 50 }, [
    '05:01 buy 0.1 -28 Grid_BUY_T1',
  ]);
});
