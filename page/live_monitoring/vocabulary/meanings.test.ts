import assert from 'node:assert/strict';
import { test } from 'node:test';
import { classify } from './classify';
import type { LogEvent } from './log_event';
import { MEANINGS } from './meanings';

/** A message for each meaning, in their order, with the detail or the counters that it gives. */
const MESSAGES = String.raw`
XAUUSD,M5 (Demo): visual testing of Experts\Gold\Trend.ex5 from 2024.01.01 00:00 to 2025.12.31 00:00 => Trend, 2024.01.01 00:00 → 2025.12.31 00:00
expert file added: Experts\Gold\Trend.ex5. 23209 bytes loaded => Trend.ex5
initial deposit 12.00 USD, leverage 1:500 => 12.00 USD
final balance 2500.75 USD => 2500.75 USD
XAUUSD,M5: 9 ticks, 1 bars generated. Test passed in 0:00:01.000
stopped by user
expert Trend (US30.cash,M5) loaded successfully
expert DHL(1) (Crash 500 Index,M5) removed
ENGINE SESSION: v5 on XAUUSD
[QV-MANIFEST] build ABCD-1234
QV-Roruduzev v7-Multi-Portfolio Engine - 1.84
v5_gold (lineage v4)
PF B2-TREND geometry 1.5 x 3
MetaTrader 5 EXNESS x64 build 5430 started for Exness
'1000': authorized on Demo through LD3-B
'1000': terminal synchronized with Broker: 0 positions
'1000': trading has been enabled - hedging mode
'1000': trading has been disabled - investor mode
'1000': TRADING has been disabled - disabled on server
failed to download history
failed market buy 0.02 EURUSD [0.01] [Unsupported filling mode] => unsupported filling mode
failed modify #7 buy 0.02 EURUSD sl: 1.1 [Invalid stops] => invalid stops
failed close by #7
market sell 0.02 US30.cash, close #7 (1 / 2 / 3) => SELL side
market buy 0.02 XAUUSD sl: 1.1 => BUY
stop loss triggered #7 buy 0.02 XAUUSD
take profit triggered #7 buy 0.02 XAUUSD
position modified [#7 buy 0.02 XAUUSD]
deal #7 buy 0.02 XAUUSD at 1.1 done (based on order #6)
BUY ENTRY SIGNAL on M5 => BUY
SELL OPENED | Ticket 7 => SELL
ORDER FAILED: 10018 => market closed
MAXIMUM DAILY LOSS REACHED! => daily loss
HARD HALT — all activity stopped
DAILY LOSS LIMIT REACHED - Waiting for next day
Drawdown pause released flat
Maximum SELL positions reached => SELL
[SG] restored 3 server stops => Session-break: stops restored 3
4 Kb of total initialization data received
[BUILDID] FATAL another build
[BUILDID] ABCD
[SYMBOL] This engine is certified on XAUUSD
[W4] INIT_FAILED symbol
[W4] symbol guard OK
[W4] sizing OK: lot 0.10 risks $12 = 1.2%
[W4] symbol value 1
[W3] WARNING contract size 10
iATR handle h_atr14 failed
IND INIT: 12
R1 OK: state
BUS HALT 3
PF book base = 7100
PF: cannot resolve book base
LATENCY 12 ms
[TX] BUY vetoes (quiet tape): 12 => Quiet-tape BUY gate 12
[TX] SELL vetoes (M15 exhaustion): 0 => Exhaustion SELL veto 0
[TX] entry vetoes (M30 long-legged doji): 4 => Long-legged doji veto 4
[TX] wrong-side extreme vetoes: A SELL 1 / A BUY 2 | B SELL 3 / B BUY 4 => Wrong-side extreme gate A — SELL 1, Wrong-side extreme gate A — BUY 2, Wrong-side extreme gate B — SELL 3, Wrong-side extreme gate B — BUY 4
[XG] entry vetoes by guard  XG1 1 | XG2 2 | XG3 3 | XG4 4 | XG5 5 | XG6 6 | XG7 7 | XG8 8 => Exhaustion entry guard 1 1, Exhaustion entry guard 2 2, Exhaustion entry guard 3 3, Exhaustion entry guard 4 4, Exhaustion entry guard 5 5, Exhaustion entry guard 6 6, Exhaustion entry guard 7 7, Exhaustion entry guard 8 8
[XC] combo vetoes  BUY: 5  SELL: 6 => Combination veto — BUY 5, Combination veto — SELL 6
[W5] session-closed order refusals (run): 7 => Orders refused: market closed 7
[DBL] scheduled 5 opened 4 skipped 3 rejected 2 gated-out 1 => Second entry — scheduled 5, Second entry — opened 4, Second entry — skipped 3, Second entry — rejected 2, Second entry — gated out 1
[XC] bar-close trail ratchets (run): 8 => Bar-close trail ratchets 8
[RX] exits this run: 9 => Quiet-tape exits 9
[W4] WARNING: 2 order(s) were REJECTED => Orders rejected 2
[TRAIL] side=BUY mods=31 rejects=2 => Trailing-stop moves — BUY 31, Trailing-stop modify rejects — BUY 2
Sentrel broken-level market closes: 3 => Broken-level closes 3
[OVS] on=1 mode=2 lifts=4 restores=3 closes=2 open-guard blocks=1 => Stop lifted at session break 4, Stop restored 3, Closed at session break 2, Open blocked by session guard 1
V4EN SUMMARY placed=0 gov=12 toString=3 other=1 => Trades placed 0, Blocked: governor 12
XB SUMMARY notrig=3 sqz=4 => Breakout book: no trigger 3, Breakout book: squeeze 4
[V3R1] gates ON blocked: G1(H4 down)=3 G12(x)=4 => Sell filter gate 1 3, Sell filter gate 12 4
[V3BRK] guard ON since 21:00 parked=2 restored=1 => Stop parked at session break 2, Stop restored after break 1
[V3BRKV] virtual ON
GOV global=1.00
[TRAIL] slot mask 7
[DBL] armed: 3 s
[DBL] clone REJECTED retcode 10019 => not enough money
[DBL] clone BUY 0.1
BUY OPENED #7 at 1.1 => BUY
[W5] *** ENTRY HALT ***
[W5] SPREAD GATE: skip, 63 points
Consec-loss pause until 12:00
MaxHold closing #7
[V3MAE] ABORT #7
HWM EQUITY FLOOR 900
[D12] FLOOR RE-ARM
[D12] Cooldown until 12:00
[D12] Pre-halt peak beaten
[HS] DRAWDOWN STOP 20%
[HS] engine removed
ClosePosition failed #7
[GOV] MAXDD BREACH 20%
[GOV] MAXDD FROZEN
[GOV] MAXDD 12%
[GOV] TF-HALT tfx=3
[GOV] TF-REENGAGE tfx=3
[GOV] TF-FULL tfx=3
[GOV] GLOBAL-HALT
[GOV] GLOBAL-HOLD-CLEAR
[GOVP] saved
[V4MTF] BRAKE
[V3PHG] BLOCK phase 2
[V4EN] BLOCK tf=M15 stage=3 => M15 stage 3
[XB] QUOTE-STALE 12 s
[V4EN] SEND-FAIL/2 tf=M15 x ret=10031 => no connection
[XB] SEND-FAIL
[V3EN] PEND-FULL
[XB] FIRE BUY
[V4EN] PEND BUY
[V4EN] FILL #7
[V3EN] EXPIRE-REQ #7
[XB] SHADOW BUY
[V4TI] CLOSED #7
[V4TI] BE-HOP #7
[V4TI] LOCK #7
[V4TI] TRAIL #7
[V4TI] EXIT-PHASE #7
[V4TI] EXIT-TIMESTOP #7
[V3R1] H4 line missing
[OVS] CLOSE #7
[V3BRKV] VIRTUAL-STOP #7
[OPENSL] virtual-stop close failed tk=7 ret=10016 => invalid stops
[OPENSL] lifted 2 server stops => Session-break: stops lifted 2
[OPENSL] restored 2 server stops => Session-break: stops restored 2
[OPENSL] virtual stop hit tk=7
[OPENSL] init
PF GOV2 [S2-BOTH] HALT => S2-BOTH
PF GOV2 [S2-BOTH] reduced => S2-BOTH
PF DAILY LOSS CAP 3%
PF DD pause released
PF GUARD HARD STOP
PF GUARD re-armed
PF [S2-BOTH] BUY 0.10 lots => S2-BOTH BUY
PF Friday close - all portfolio positions closed => Friday close
PF [S2-BOTH] max hold - book positions closed => S2-BOTH: max hold
PF SLTP modify failed [S2-BOTH] ret=10025 => stop/target modify — code 10025
PF maxHold close failed
`
  .trim()
  .split('\n')
  .map((line) => line.split(' => '));

const read = (msg: string): LogEvent & { known: boolean } => {
  const event: LogEvent = { tod: '', src: '', msg };
  return Object.assign(event, { known: classify(event) });
};

test('each meaning names a line of its kind, and no earlier one takes it away', () => {
  assert.equal(MESSAGES.length, MEANINGS.length);
  for (const [at, [message, said = '']] of MESSAGES.entries()) {
    // The makers' work tags and wide gaps are in nobody's way.
    const event = read(`[ZT-V5-12]  ${message!.replace(' ', '   ')} (ZT-7 note)`);
    assert.equal(event.meaning, MEANINGS[at], message);
    const counters = event.nums?.map(([counter, count]) => `${counter} ${count}`);
    assert.equal(counters?.join(', ') ?? event.detail ?? '', said);
  }
});

test('what only looks like a known line is not taken for one', () => {
  const cases: [string, label: string | undefined, detail?: string][] = [
    ['MetaTrader 5 build 5430 downloaded successfully', undefined],
    ['script TestStat (BTCXAU,H1) loaded successfully', undefined],
    ['custom indicator DailyHighLow (EURUSD,M5) removed', undefined],
    ['3 orders removed', undefined],
    ['stopped By User', undefined],
    ['ORDER FAILED: 4756', 'Order failed', ''],
    ['ORDER FAILED: 10099', 'Order failed', 'code 10099'],
  ];
  for (const [message, label, detail] of cases) {
    const event = read(message);
    assert.deepEqual([event.label, event.detail, event.known], [label, detail, Boolean(label)], message);
  }
});

test('what a line means does not depend on the line before it', () => {
  const said = ['reduced', 'HALT', 'reduced'].map((change) => read(`PF GOV2 [A-BOOK-OF-A-LONG-NAME] ${change}`).label);
  assert.deepEqual(said, ['Book governor note', 'Book halted', 'Book governor note']);
});
