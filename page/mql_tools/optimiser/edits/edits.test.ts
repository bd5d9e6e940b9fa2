import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Bar, runExpert } from '../../../../tools/mql5_check';
import { deals, quiet, runTrial, sourceForTrials, storyteller, told } from '../../../ea_codegen/testing';
import type { Edit } from '../../source/changes/patch_record';
import { drawbackOf, guardsOf } from '../../source/findings/guards';
import { SourceView } from '../../source/reading/view';
import { block } from './gates';
import { addTrail, callTrail } from './trailing_stop';
import { settingNumbers } from './values';

function edited(text: string, ...edits: Edit[]): string {
  const source = edits.reduce((view, edit) => {
    const next = edit(view);
    assert.ok(next instanceof SourceView, String(next));
    return next;
  }, new SourceView(text));
  return source.text;
}

test('our own Expert Advisor: no entry in a blocked hour or on a blocked day, and all else goes on', async () => {
  const own = sourceForTrials({ timeFilters: { fridayClose: { enabled: true } } });
  const source = edited(own, block('hours', [6]), block('days', [5]));
  const inputs = { Entries: 'BUY 05:55,SELL 06:00,BUY 06:05,BUY 07:00,BUY 07:10', Exits: '06:30,07:05' };
  assert.deepEqual(deals(await runTrial(source, { bars: quiet(40), inputs })), [
    '05:55 in buy 0.1 2000.2',
    '06:30 out sell 0.1 2000',
    '07:00 in buy 0.1 2000.2',
    '07:05 out sell 0.1 2000',
    '07:10 in buy 0.1 2000.2',
  ]);

  // The first SELL would be on Friday
  const overNight = { bars: quiet(520), start: '2024.05.09 00:00', inputs: { Entries: 'BUY 05:00,SELL 04:00' } };
  assert.deepEqual(deals(await runTrial(source, overNight)), ['05:00 in buy 0.1 2000.2', '22:00 out sell 0.1 2000']);
});

test('a grid adds nothing in a blocked hour, but closes there', async () => {
  const own = sourceForTrials({ positionManagement: { gridTrading: { enabled: true } } });
  const tier = { Count: 2, Spacing: 30, LotSize: 0.1, TP1: 50, TP1Pct: 100 };
  const tell = storyteller(edited(own, block('hours', [6])), {
    Entries: 'BUY 05:00',
    ...Object.fromEntries(Object.entries(tier).map(([name, value]) => [`BuyGridTier1${name}`, value])),
    ...{ BuyGridTier2Count: 0, BuyGridTier3Count: 0 },
  });
  const hour = (price: number) => Array<number>(60).fill(price);
  // Behind the hour a level that it passed there waits until the price has come back
  await tell([0, ...hour(-29), 22, ...hour(-59), -57, -59], {}, [
    '05:01 buy 0.1 -28 Grid_BUY_T1',
    '06:01 sell 0.1 22 [tp]',
    '07:03 buy 0.1 -58 Grid_BUY_T1',
  ]);
});

const AUTHORS = `#include <Trade/Trade.mqh>
input double Lots = 0.1;
input int Magic = 7;
CTrade trade;
int OnInit() { trade.SetExpertMagicNumber(Magic); return INIT_SUCCEEDED; }
void ManageOpen() { Print("managed"); }
void OnTick(void) {
   ManageOpen();
   if(PositionsTotal() == 0) trade.Buy(Lots);
}`;
const run = (text: string, bars: Bar[], start?: string, account = 'hedging') =>
  runExpert(text, { bars, start, minutes: 60, settings: { symbol: 'XAUUSD', spread: 0, 'tick-size': 0.25, account } });

test("another author's Expert Advisor: its positions are managed in blocked hours and on blocked days", async () => {
  const onFriday = async (edit: Edit, source = AUTHORS) => {
    const events = await run(edited(source, edit), quiet(3), '2024.05.10 05:00');
    return [told(events, 'print', 'text').length, deals(events)];
  };
  assert.deepEqual(await onFriday(block('hours', [5, 6])), [12, ['07:00 in buy 0.1 2000']]);
  assert.deepEqual(await onFriday(block('days', [5])), [12, []]);
  // Management that comes after new trades waits with them.
  const tradesFirst = AUTHORS.replace(/( {3}ManageOpen.*\n)(.*\n)/, '$2$1');
  assert.deepEqual(await onFriday(block('hours', [5, 6]), tradesFirst), [4, ['07:00 in buy 0.1 2000']]);
});

test("another author's Expert Advisor that enters before it closes: it closes in blocked hours what its signals end", async () => {
  const source = AUTHORS.replace(
    /void ManageOpen[\s\S]*/,
    `int signal = 0;
void LookForTrades() {
   signal = (int)(TimeCurrent() / 3600 % 2);
   if(signal == 0 && PositionsTotal() == 0) trade.Buy(Lots);
}
void OnTick() {
   LookForTrades();
   if(signal == 1) trade.PositionClose(_Symbol);
}`,
  );
  assert.deepEqual(deals(await run(edited(source, block('hours', [1, 2])), quiet(5))), [
    '00:00 in buy 0.1 2000',
    '01:00 out sell 0.1 2000',
    '04:00 in buy 0.1 2000',
  ]);
});

test('exits by orders the other way, as on netting accounts, wait for the end of blocked hours: the change says so', async () => {
  for (const [volume, exit] of [
    ['PositionGetDouble(POSITION_VOLUME)', 'out sell 0.1 2000'],
    ['2 * Lots', 'in/out sell 0.2 2000'],
  ]) {
    const source = AUTHORS.replace(
      /void ManageOpen[\s\S]*/,
      `void OnTick() {
   int hour = (int)(TimeCurrent() / 3600 % 24);
   if(hour == 0 && !PositionSelect(_Symbol)) trade.Buy(Lots);
   if(hour > 0 && PositionSelect(_Symbol) && PositionGetInteger(POSITION_TYPE) == POSITION_TYPE_BUY) trade.Sell(${volume});
}`,
    );
    const traded = async (text: string) => deals(await run(text, quiet(4), undefined, 'netting'));
    assert.deepEqual(await traded(source), ['00:00 in buy 0.1 2000', `01:00 ${exit}`]);
    assert.deepEqual(await traded(edited(source, block('hours', [1, 2]))), ['00:00 in buy 0.1 2000', `03:00 ${exit}`]);
    assert.match(drawbackOf(guardsOf(new SourceView(source))) ?? '', /own exits rest/);
  }
});

test("the simulator's guard takes in new hours, and leaves alone what the author calls as the gate's inputs", () => {
  const source = (hours: string) => `input bool BlockBadHours = false;
input string BlockedHoursStr = "9";
input string Sim_BlockedHours = "${hours}"; // (shown only)
bool Sim_MayOpen()
{
   int _bh[]={${hours}};
   for(int _i=0;_i<ArraySize(_bh);_i++)
     if(_simDt.hour==_bh[_i]) return false;
   return true;
}
void OnTick() { if(Sim_MayOpen() && !BlockBadHours) trade.Buy(0.1); }`;
  assert.equal(edited(source('3'), block('hours', [14])), source('3,14'));
});

test('behind a blocked hour an Expert Advisor with a lock trades and closes on', async () => {
  const locked = AUTHORS.replace(
    '{ Print("managed"); }',
    '{ if(TimeCurrent() % 7200 == 0) trade.PositionClose(_Symbol); }',
  )
    .replace('void OnTick(void) {', 'bool busy = false;\n$&\n   if(busy) return;\n   busy = true;')
    .replace(/\}$/, '   busy = false;\n}');
  const events = await run(edited(locked, block('hours', [1])), quiet(5));
  assert.deepEqual(deals(events), [
    '00:00 in buy 0.1 2000',
    '02:00 out sell 0.1 2000',
    '02:00 in buy 0.1 2000',
    '04:00 out sell 0.1 2000',
    '04:00 in buy 0.1 2000',
  ]);
});

test('an added trailing stop follows the price up in steps of the symbol, and never down', async () => {
  const text = edited(AUTHORS, addTrail({ activate: 300, distance: 110 }), callTrail);
  const prices = [2000, 2002.9, 2003, 2002.5, 2006, 2005.5, 2004.9];
  const events = await run(
    text,
    prices.map((price) => [price, price, price, price]),
  );
  assert.deepEqual(told(events, 'modify', 'sl'), ['02:00 2002', '04:00 2005']);
  assert.deepEqual(told(events, 'deal', 'type', 'price', 'reason'), [
    '00:00 buy 2000 expert',
    '06:00 sell 2004.9 sl',
    '06:00 buy 2004.9 expert',
  ]);
});

test('branches of #ifdef: an input changes in each, and a gate finds no place among two handlers', () => {
  const branches = (demo: string, live: string) => `#ifdef DEMO\n${demo}\n#else\n${live}\n#endif`;
  const stop = (value: string) => `input double BuyStopLoss = ${value};`;
  assert.equal(
    edited(branches(stop('5'), stop('6')), settingNumbers({ BuyStopLoss: 7 })),
    branches(stop('7.0'), stop('7.0')),
  );
  const tick = 'void OnTick() { trade.Buy(Lots); }';
  const twice = new SourceView(`input double Lots = 1;\nint OnInit() { return 0; }\n${branches(tick, tick)}`);
  assert.equal(block('hours', [6])(twice), 'the source has no OnTick function of its own');
});
