/**
 * What the lines of logs mean: the terminal's own, the Strategy Tester's and those of the engines.
 * The first row that fits a message names it, so a special row stands before the general one.
 */
import { ENGINE_BANNER, ENGINE_SESSION } from '../../../bridge/log_lines';
import { returnCodeText } from './return_codes';

/** `noise` marks lines that are known and never shown. */
export type Category = 'gates' | 'entries' | 'exits' | 'brakes' | 'execution' | 'health' | 'session' | 'noise';

/** The captured groups, without the whole match. */
type Captured = string[];

export interface Meaning {
  /** Tried on the message as `cleanMessage` leaves it. */
  re: RegExp;
  cat: Category;
  /** Lines of the same label are counted together. */
  label: string;
  /** Distinguishes lines of the same label. */
  detail?: (captured: Captured) => string;
  nums?: (captured: Captured) => [counter: string, count: number][];
  /** The line tells of trouble. */
  bad?: true;
}

const first = ([text]: Captured): string => text!;
const fileName = ([path]: Captured): string => path!.replace(/^.*[\\/]/, '');
const reason = ([text]: Captured): string => text!.toLowerCase();
const returnCode = ([code]: Captured): string => returnCodeText(code!);
/** One captured number for each counter. */
const counts =
  (...counters: string[]) =>
  (captured: Captured): [string, number][] =>
    counters.map((counter, at) => [counter, Number(captured[at])]);

/** Reads the counters in `names` from a summary such as "placed=3 gov=12". */
const summary =
  (names: Record<string, string>) =>
  ([text]: Captured): [string, number][] =>
    [...text!.matchAll(/(\w+)=(\d+)/g)]
      .filter(([, key]) => Object.hasOwn(names, key!))
      .map(([, key, count]) => [names[key!]!, Number(count)]);

const PIPELINE = {
  placed: 'Trades placed',
  gov: 'Blocked: governor',
  view: 'Blocked: market view',
  phase: 'Blocked: phase',
  conf: 'Blocked: confidence',
  arch: 'Blocked: archetype',
  trig: 'Blocked: trigger',
  risk: 'Blocked: risk',
  gate: 'Blocked: gate',
  caps: 'Blocked: position caps',
  sendfail: 'Order send failed',
  shadow: 'Shadowed',
};
const BREAKOUT = {
  notrig: 'Breakout book: no trigger',
  view: 'Breakout book: blocked by view',
  sess: 'Breakout book: outside session',
  dif: 'Breakout book: blocked by DI',
  htfdi: 'Breakout book: blocked by higher-TF DI',
  bbc: 'Breakout book: band check',
  asv: 'Breakout book: volatility check',
  caps: 'Breakout book: position caps',
  risk: 'Breakout book: risk',
  shadow: 'Breakout book: shadowed',
  sqz: 'Breakout book: squeeze',
};

const EXHAUSTION_GUARDS = Array.from({ length: 8 }, (_, at) => `Exhaustion entry guard ${at + 1}`);

const REQUESTS: Record<string, string> = {
  'Sentrel close': 'Sentrel close',
  'SLTP modify': 'stop/target modify',
  'maxHold close': 'max-hold close',
};

// biome-ignore format: each meaning is one line, however long
export const MEANINGS: readonly Meaning[] = [
  // Sessions of the terminal and the tester
  { re: /testing of (.+?)\.ex5 from (\S+ \S+) to (\S+ \S+)/, cat: 'session', label: 'Test started', detail: ([file, from, to]) => `${fileName([file!])}, ${from} → ${to}` },
  { re: /^expert file added: (.+?\.ex5)/, cat: 'session', label: 'Engine loaded by the tester', detail: fileName },
  { re: /^initial deposit ([\d.]+ \w+)/, cat: 'session', label: 'Initial deposit', detail: first },
  { re: /^final balance (-?[\d.]+ \w+)/, cat: 'session', label: 'Test finished — final balance', detail: first },
  { re: /Test passed in|total time from login to stop testing/, cat: 'noise', label: 'Test timing' },
  { re: /^stopped by user/, cat: 'session', label: 'Test stopped by user' },
  { re: /^(?!script |custom indicator ).*\bloaded successfully/i, cat: 'session', label: 'Engine attached' },
  { re: /^(?!script |custom indicator )(?:.*\([^(),]+,\w+\) ?)?removed$/i, cat: 'session', label: 'Engine removed' },
  { re: ENGINE_SESSION, cat: 'session', label: 'Engine session started' },
  { re: /^\[QV-MANIFEST\]/, cat: 'session', label: 'Build manifest printed' },
  { re: ENGINE_BANNER, cat: 'session', label: 'Engine session started' },
  { re: /^v\d_\w+ \(lineage/, cat: 'session', label: 'Engine banner' },
  { re: /^PF \S+ geometry/, cat: 'session', label: 'Book geometry note' },
  // Brokers put their name before "x64".
  { re: /MetaTrader 5 (?:.+ )?x64 build/, cat: 'session', label: 'Terminal started' },
  { re: /': authorized on/, cat: 'session', label: 'Account authorised' },
  { re: /': terminal synchronized/, cat: 'session', label: 'Terminal synchronised' },
  { re: /': trading has been enabled/, cat: 'session', label: 'Trading enabled by the broker' },
  { re: /': trading has been disabled - investor/i, cat: 'session', label: 'Signed in with the investor password' },
  { re: /': trading has been disabled|trade is disabled/i, cat: 'brakes', label: 'Trading disabled by the broker', bad: true },

  // Trades, as the tester writes them; in the live Journal the account stands before them
  { re: /^failed to (?:send requested data|connect|download|get)/, cat: 'noise', label: 'Tester network note' },
  { re: /^failed (?:market|instant) (?:buy|sell) .*\[([^\]]+)\]/, cat: 'execution', label: 'Broker refused the order', detail: reason, bad: true },
  { re: /^failed modify.*\[([^\]]+)\]/, cat: 'execution', label: 'Broker refused the stop/target change', detail: reason, bad: true },
  { re: /^failed /, cat: 'execution', label: 'Broker refused a request', bad: true },
  { re: /^market (buy|sell) [\d.]+[KM]? [^(),]+, close #/, cat: 'exits', label: 'Closed by the engine', detail: ([side]) => `${side!.toUpperCase()} side` },
  { re: /^market (buy|sell) /, cat: 'entries', label: 'Order sent', detail: ([side]) => side!.toUpperCase() },
  { re: /^stop loss triggered/, cat: 'exits', label: 'Stop-loss hit' },
  { re: /^take profit triggered/, cat: 'exits', label: 'Take-profit hit' },
  { re: /^position modified/, cat: 'exits', label: 'Stop/target modified' },
  { re: /^(?:deal performed|order performed|deal #?\d+ (?:buy|sell)|order #?\d+ )/, cat: 'noise', label: 'Trade bookkeeping' },

  // All engines
  { re: /^(BUY|SELL) ENTRY SIGNAL/, cat: 'entries', label: 'Entry signal', detail: first },
  { re: /^(BUY|SELL) OPENED \| Ticket/, cat: 'entries', label: 'Trade opened', detail: first },
  { re: /^ORDER FAILED:(?: ?(\d+))?/, cat: 'execution', label: 'Order failed', detail: ([code]) => (Number(code) >= 10_000 ? returnCodeText(code!) : ''), bad: true },
  { re: /^MAXIMUM (DAILY LOSS|DRAWDOWN) REACHED!|^(DAILY LOSS) LIMIT:|^(EQUITY) PROTECTION TRIGGERED/, cat: 'brakes', label: 'Loss limit reached', detail: (captured) => captured.find(Boolean)!.toLowerCase(), bad: true },
  { re: /^HARD HALT/, cat: 'brakes', label: 'Halted until started again', bad: true },
  { re: /^DRAWDOWN HALT|^DAILY LOSS LIMIT REACHED - Waiting|^Halted for good/, cat: 'brakes', label: 'Halt still in force', bad: true },
  { re: /^(?:Daily|Drawdown) halt lifted|^Drawdown (?:pause released|recovered)/, cat: 'brakes', label: 'Halt lifted' },
  { re: /^Maximum (BUY|SELL) positions reached/, cat: 'gates', label: 'Position cap reached', detail: first },
  { re: /^\[SG\] (lifted|restored) (\d+) server stop/, cat: 'exits', label: 'Session-break stop handling', nums: ([what, count]) => [[`Session-break: stops ${what}`, Number(count)]] },
  { re: /^(?:CTrade::OrderSend:|login \(build|successfully initialized|VirtualApple|\d+ Kb of total initialization)|bytes of (?:tester|input) parameters loaded|^=+$/, cat: 'noise', label: 'Tester bookkeeping' },

  // Start and health of an engine
  { re: /\[BUILDID\] FATAL/, cat: 'health', label: 'Build identity mismatch — engine refused to run', bad: true },
  { re: /\[BUILDID\]/, cat: 'health', label: 'Build identity note' },
  { re: /\[SYMBOL\] This engine is certified on/, cat: 'health', label: 'Symbol guard refused the chart', bad: true },
  { re: /\[W4\] (?:TRADING DISABLED|INIT_FAILED|FATAL)/, cat: 'health', label: 'Symbol guard refused the chart', bad: true },
  { re: /\[W4\] symbol guard OK/, cat: 'health', label: 'Symbol guard passed' },
  { re: /\[W4\] sizing OK: lot [\d.]/, cat: 'health', label: 'Position sizing resolved' },
  { re: /\[W4\] (?:diag|symbol value|NOTE)/, cat: 'health', label: 'Sizing diagnostics' },
  { re: /\[W3\] WARNING/, cat: 'health', label: 'Contract-size warning' },
  { re: /Error creating|handle (?:create |h_\w+ )?failed/i, cat: 'health', label: 'Indicator handle failed', bad: true },
  { re: /IND INIT:/, cat: 'health', label: 'Indicators initialised' },
  { re: /COHORT INIT OK|R1 OK:/, cat: 'health', label: 'Start-up state reconciled' },
  { re: /COHORT INIT ERROR|(?:COHORT|BUS|R1) HALT/, cat: 'health', label: 'Internal state halt', bad: true },
  { re: /PF book base =|PF magic block base/, cat: 'health', label: 'Book base resolved' },
  { re: /PF: cannot resolve book base/, cat: 'health', label: 'Book base could not be resolved', bad: true },
  { re: /^LATENCY/, cat: 'noise', label: 'Latency note' },

  // Counters of the v5 engine, printed when it is detached or the run ends
  { re: /BUY vetoes \(quiet tape\): (\d+)/, cat: 'gates', label: 'Quiet-tape BUY gate', nums: counts('Quiet-tape BUY gate') },
  { re: /SELL vetoes \(M15 exhaustion\): (\d+)/, cat: 'gates', label: 'Exhaustion SELL veto', nums: counts('Exhaustion SELL veto') },
  { re: /entry vetoes \(M30 long-legged doji\): (\d+)/, cat: 'gates', label: 'Long-legged doji veto', nums: counts('Long-legged doji veto') },
  { re: /wrong-side extreme vetoes.*A SELL (\d+) \/ A BUY (\d+) \| B SELL (\d+) \/ B BUY (\d+)/, cat: 'gates', label: 'Wrong-side extreme gates', nums: counts('Wrong-side extreme gate A — SELL', 'Wrong-side extreme gate A — BUY', 'Wrong-side extreme gate B — SELL', 'Wrong-side extreme gate B — BUY') },
  { re: /entry vetoes by guard XG1 (\d+) \| XG2 (\d+) \| XG3 (\d+) \| XG4 (\d+) \| XG5 (\d+) \| XG6 (\d+) \| XG7 (\d+) \| XG8 (\d+)/, cat: 'gates', label: 'Exhaustion entry guards', nums: counts(...EXHAUSTION_GUARDS) },
  { re: /combo vetoes BUY: (\d+) SELL: (\d+)/, cat: 'gates', label: 'Combination veto', nums: counts('Combination veto — BUY', 'Combination veto — SELL') },
  { re: /session-closed order refusals[^:]*: (\d+)/, cat: 'execution', label: 'Orders refused: market closed', nums: counts('Orders refused: market closed') },
  { re: /\[DBL\] scheduled (\d+) opened (\d+) skipped (\d+) rejected (\d+) gated-out (\d+)/, cat: 'entries', label: 'Second entry', nums: counts('Second entry — scheduled', 'Second entry — opened', 'Second entry — skipped', 'Second entry — rejected', 'Second entry — gated out') },
  { re: /bar-close trail ratchets[^:]*: (\d+)/, cat: 'exits', label: 'Bar-close trail ratchets', nums: counts('Bar-close trail ratchets') },
  { re: /\[RX\] exits\D+(\d+)/, cat: 'exits', label: 'Quiet-tape exits', nums: counts('Quiet-tape exits') },
  { re: /\[W4\] WARNING: (\d+) order\(s\) were REJECTED/, cat: 'execution', label: 'Orders rejected', nums: counts('Orders rejected'), bad: true },
  { re: /\[TRAIL\] side=(\S+) mods=(\d+) rejects=(\d+)/, cat: 'exits', label: 'Trailing-stop moves', nums: ([side, moves, rejects]) => [[`Trailing-stop moves — ${side}`, Number(moves)], [`Trailing-stop modify rejects — ${side}`, Number(rejects)]] },
  { re: /Sentrel broken-level market closes: (\d+)/, cat: 'exits', label: 'Broken-level closes', nums: counts('Broken-level closes') },
  { re: /\[OVS\] on=\d+ .*lifts=(\d+) restores=(\d+) closes=(\d+) open-guard blocks=(\d+)/, cat: 'exits', label: 'Session-break stop handling', nums: counts('Stop lifted at session break', 'Stop restored', 'Closed at session break', 'Open blocked by session guard') },

  // Summaries of the v3 and v4 engines, at the end of a session
  { re: /^V[34]EN SUMMARY (.*)/, cat: 'gates', label: 'Entry pipeline summary', nums: summary(PIPELINE) },
  { re: /^XB SUMMARY (.*)/, cat: 'gates', label: 'Breakout book summary', nums: summary(BREAKOUT) },
  { re: /^\[V3R1\] gates ON blocked: (.*)/, cat: 'gates', label: 'Sell filter gates', nums: ([gates]) => [...gates!.matchAll(/G(\d+)\([^)]*\)=(\d+)/g)].map(([, gate, count]) => [`Sell filter gate ${gate}`, Number(count)]) },
  { re: /^\[V3BRK\] guard ON .*parked=(\d+) restored=(\d+)/, cat: 'exits', label: 'Session-break guard', nums: counts('Stop parked at session break', 'Stop restored after break') },
  { re: /^\[V3BRKV\] virtual ON/, cat: 'session', label: 'Virtual-stop guard armed' },
  { re: /^GOV global=/, cat: 'brakes', label: 'Governor status line' },
  { re: /^\[TRAIL\] (?:mode=|slot mask)/, cat: 'session', label: 'Trailing configuration' },

  // Events of the v5 engine
  { re: /\[DBL\] armed:/, cat: 'session', label: 'Second entry armed' },
  { re: /\[DBL\] clone REJECTED retcode (\d+)/, cat: 'execution', label: 'Second entry rejected', detail: returnCode, bad: true },
  { re: /\[DBL\] clone/, cat: 'entries', label: 'Second entry opened' },
  { re: /^(BUY|SELL) OPENED #\d/, cat: 'entries', label: 'Trade opened', detail: first },
  { re: /\[W5\] \*\*\* ENTRY HALT/, cat: 'brakes', label: 'Entry halt — consecutive order rejects', bad: true },
  { re: /\[W5\] SPREAD GATE: skip/, cat: 'execution', label: 'Entry skipped — spread too wide' },
  { re: /Consec-loss pause/, cat: 'brakes', label: 'Loss-run pause' },
  { re: /MaxHold closing #/, cat: 'exits', label: 'Max-hold rescue close' },
  { re: /\[V[35]MAE\] ABORT|MAE-ABORT/, cat: 'exits', label: 'Adverse-excursion abort' },
  { re: /HWM EQUITY FLOOR/, cat: 'brakes', label: 'Equity floor reached — trading halted', bad: true },
  { re: /\[D12\] FLOOR RE-ARM/, cat: 'brakes', label: 'Equity floor re-armed' },
  { re: /\[D12\] Cooldown until/, cat: 'brakes', label: 'Floor cooldown' },
  { re: /\[D12\] Pre-halt peak beaten/, cat: 'brakes', label: 'Full lot restored' },
  { re: /\[HS\] DRAWDOWN STOP/, cat: 'brakes', label: 'Drawdown stop reached — engine stopped', bad: true },
  { re: /\[HS\] engine removed/, cat: 'brakes', label: 'Drawdown stop cleared — engine removed' },
  { re: /ClosePosition failed/, cat: 'execution', label: 'Close failed', bad: true },

  // Events of the v3 and v4 engines; XB is their breakout book
  { re: /\[GOV\] MAXDD BREACH/, cat: 'brakes', label: 'Max-drawdown breach — positions closed', bad: true },
  { re: /\[GOV\] MAXDD FROZEN/, cat: 'brakes', label: 'Governor frozen — re-attach required', bad: true },
  { re: /\[GOV\] MAXDD/, cat: 'brakes', label: 'Max-drawdown governor note' },
  { re: /\[GOV\] TF-HALT tfx=\d/, cat: 'brakes', label: 'Timeframe quarantined (loss run)' },
  { re: /\[GOV\] TF-REENGAGE/, cat: 'brakes', label: 'Timeframe re-engaged' },
  { re: /\[GOV\] TF-FULL/, cat: 'brakes', label: 'Timeframe back to full size' },
  { re: /\[GOV\] GLOBAL-HALT/, cat: 'brakes', label: 'Global halt — drawdown', bad: true },
  { re: /\[GOV\] GLOBAL-(?:REENGAGE|HOLD-CLEAR)/, cat: 'brakes', label: 'Global halt released' },
  { re: /\[GOVP\]/, cat: 'brakes', label: 'Governor state note' },
  { re: /\[V4MTF\] BRAKE/, cat: 'brakes', label: 'Monthly brake — no new entries until month roll', bad: true },
  { re: /\[V[34]PHG\] BLOCK/, cat: 'gates', label: 'Phase gate blocked an entry' },
  { re: /\[V[34]EN\] BLOCK tf=(\S+) stage=(\d+)/, cat: 'gates', label: 'Entry blocked at a gate', detail: ([timeframe, stage]) => `${timeframe} stage ${stage}` },
  { re: /\[(?:V[34]EN|XB)\] QUOTE-STALE|QUOTEGUARD/, cat: 'execution', label: 'Quote stale — entry skipped' },
  { re: /(?:\[V[34]EN\] SEND-FAIL\S* tf=.*?|\[XB\] SEND-FAIL .*?|PF order failed) ret=(\d+)/, cat: 'execution', label: 'Order send failed', detail: returnCode, bad: true },
  { re: /\[(?:V[34]EN|XB)\] SEND-FAIL|PF order failed/, cat: 'execution', label: 'Order send failed', bad: true },
  { re: /\[V[34]EN\] PEND-FULL/, cat: 'gates', label: 'Pending slot full' },
  { re: /\[(?:V[34]EN|XB)\] FIRE/, cat: 'entries', label: 'Trade opened' },
  { re: /\[V[34]EN\] PEND /, cat: 'entries', label: 'Pending order placed' },
  { re: /\[V[34]EN\] FILL/, cat: 'entries', label: 'Pending order filled' },
  { re: /\[V[34]EN\] CANCEL|\[V3EN\] EXPIRE-REQ/, cat: 'entries', label: 'Pending order cancelled' },
  { re: /\[(?:V[34]EN|XB)\] SHADOW/, cat: 'gates', label: 'Signal shadowed (not traded)' },
  { re: /\[V[34]TI\] CLOSED/, cat: 'exits', label: 'Trade closed' },
  { re: /\[V[34]TI\] BE-HOP/, cat: 'exits', label: 'Stop moved to break-even' },
  { re: /\[V[34]TI\] LOCK/, cat: 'exits', label: 'Profit locked' },
  { re: /\[V[34]TI\] TRAIL/, cat: 'exits', label: 'Stop trailed' },
  { re: /\[V[34]TI\] EXIT-PHASE/, cat: 'exits', label: 'Exit — phase change' },
  { re: /\[V[34]TI\] EXIT-TIMESTOP/, cat: 'exits', label: 'Exit — time stop' },
  { re: /\[V3R1\] H4 line/, cat: 'gates', label: 'Sell filter unavailable — sells blocked', bad: true },
  { re: /\[OVS\] CLOSE/, cat: 'exits', label: 'Closed at session break' },
  { re: /\[V3BRK\] PARK|\[V3BRKV\] VIRTUAL-STOP/, cat: 'exits', label: 'Session-break stop handling' },

  // Events of the v6 and v7 portfolio engines; a book's name stands in brackets
  { re: /\[OPENSL\] (?:SL modify|virtual-stop close) failed tk=\d+ ret=(\d+)/, cat: 'execution', label: 'Session-break stop: request refused', detail: returnCode, bad: true },
  { re: /\[OPENSL\] lifted (\d+) server stop/, cat: 'exits', label: 'Session-break: stops lifted', nums: counts('Session-break: stops lifted') },
  { re: /\[OPENSL\] restored (\d+) server stop/, cat: 'exits', label: 'Session-break: stops restored', nums: counts('Session-break: stops restored') },
  { re: /\[OPENSL\] virtual stop hit/, cat: 'exits', label: 'Session-break: virtual stop hit' },
  { re: /\[OPENSL\]/, cat: 'exits', label: 'Session-break stop handling' },
  { re: /PF GOV2 \[([^\]]+)\] HALT/, cat: 'brakes', label: 'Book halted', detail: first },
  { re: /PF GOV2 \[([^\]]+)\]/, cat: 'brakes', label: 'Book governor note', detail: first },
  { re: /PF DAILY LOSS CAP/, cat: 'brakes', label: 'Daily loss cap — waiting for next day', bad: true },
  { re: /PF DD pause released/, cat: 'brakes', label: 'Drawdown pause released' },
  { re: /PF GUARD HARD STOP/, cat: 'brakes', label: 'Guard hard stop — re-attach required', bad: true },
  { re: /PF GUARD re-armed/, cat: 'brakes', label: 'Guard re-armed' },
  { re: /PF \[([^\]]+)\] (BUY|SELL) [\d.]+ lots/, cat: 'entries', label: 'Book opened a trade', detail: ([book, side]) => `${book} ${side}` },
  { re: /PF (.*?) - all portfolio positions closed/, cat: 'exits', label: 'All positions closed', detail: first },
  { re: /PF \[([^\]]+)\] (.+?) - book positions closed/, cat: 'exits', label: 'Book positions closed', detail: ([book, why]) => `${book}: ${why}` },
  { re: /PF (Sentrel close|SLTP modify|maxHold close) failed \[[^\]]*\] ret=(\d+)/, cat: 'execution', label: 'Engine request refused', detail: ([request, code]) => `${REQUESTS[request!]} — ${returnCodeText(code!)}`, bad: true },
  { re: /PF (?:Sentrel close|SLTP modify|maxHold close) failed/, cat: 'execution', label: 'Engine request refused', bad: true },
];

/** Counters that belong to another category than the line that brings them. */
export const COUNTER_CATEGORIES: Record<string, Category> = {
  'Trades placed': 'entries',
  'Order send failed': 'execution',
  'Orders refused: market closed': 'execution',
};
