import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkSource, runExpert } from '../../tools/mql5_check';
import { boxesFor } from './boxes';
import { mqlTemplates, searchSnippets } from './snippets';

const code = (id: number) => mqlTemplates.find((snippet) => snippet.id === id)!.code;

/** What the generated EA declares around its manual code boxes. */
const NAMES = `
input string TradeSymbol = "XAUUSD";
input int BuyTakeProfit = 400;
double QV_UnitSize(double point, int digits) { return 0.01; }
double macd_m5_hist[3], macd_m15_hist[3], macd_m5_signal[3], rsi_m5_value[3], stoch_m5_k[3];
double bb_m5_upper[3], bb_m5_lower[3], adx_m5_main[3], atr_m5_value[3];
`;

test('each snippet compiles where the EA takes it, also when it is inserted twice', async () => {
  const functions = mqlTemplates.map(
    (
      snippet,
    ) => `void Snippet${snippet.id}(bool buySignal, bool sellSignal, bool exitSignal, ENUM_POSITION_TYPE positionType,
  ENUM_ORDER_TYPE orderType, double price, double point, int digits, double sl, double tp)
{
${snippet.code}
${snippet.code}
}`,
  );
  assert.deepEqual(await checkSource(`${NAMES}\n${functions.join('\n')}\nvoid OnTick() {}\n`), []);
});

test('what a snippet remembers ends with the position, and the daily loss counts each result once', async () => {
  const source = `#include <Trade/Trade.mqh>
${NAMES}
CTrade trade;
int bars = 0;
bool Exit() { bool exitSignal = false; ${code(18)} return exitSignal; }
bool MayEnter() { bool buySignal = true, sellSignal = true; ${code(22)} return buySignal; }
void OnTick()
{
   static datetime last = 0;
   if(iTime(_Symbol, _Period, 0) == last) return;
   last = iTime(_Symbol, _Period, 0);
   bars++;
   if(PositionSelect(_Symbol)) { if(Exit()) trade.PositionClose(_Symbol); }
   else if(MayEnter()) trade.Buy(1, _Symbol);
}`;
  // One lot of gold earns 100 for each dollar: up 3, back 2, then up by half a dollar, then down 7.
  const opens = [2000, 2003, 2001, 2001, 2001.5, 2001.4, 1994, 1994, 1994, 1994];
  const events = await runExpert(source, {
    bars: opens.map((open) => [open, open, open, open]),
    settings: { symbol: 'XAUUSD', spread: 0 },
  });
  const deals = events
    .filter(({ event }) => event === 'deal')
    .map(({ time, entry, price }) => `${time} ${entry} ${price}`);
  assert.deepEqual(deals, [
    '2024.05.06 00:00:00 in 2000',
    '2024.05.06 00:10:00 out 2001',
    '2024.05.06 00:15:00 in 2001',
    '2024.05.06 00:30:00 out 1994',
  ]);
  assert.match(JSON.stringify(events), /No entry: today's result is -600\.00/);
});

test('a search finds what stands in titles, tags and code', () => {
  const found = (words: string) => searchSnippets(words).map(({ id }) => id);
  assert.deepEqual(found('pips'), []);
  assert.deepEqual(found('PARTIAL'), [8, 16]);
  assert.deepEqual(found('PositionGetDouble'), [1, 3, 4, 5, 22, 16, 17, 18, 24, 28]);
});

test('each snippet knows the boxes where it has an effect', () => {
  const exit = ['buyExitManual', 'sellExitManual'];
  const cases: [id: number, boxes: string[]][] = [
    [2, exit],
    [17, exit],
    [30, exit],
    ...[13, 14, 15, 21, 22, 25, 26, 29].map((id): [number, string[]] => [id, ['manualPreTrade']]),
    [10, ['buyEntryManual', 'manualPreTrade']],
    [11, ['sellEntryManual', 'manualPreTrade']],
    [27, ['manualPreTrade']],
    [20, ['buyEntryManual', 'sellEntryManual', ...exit, 'manualPreTrade']],
  ];
  for (const [id, boxes] of cases) assert.deepEqual(boxesFor(code(id)), boxes, String(id));
});
