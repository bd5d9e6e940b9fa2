import { branchesAround } from '../reading/branches';
import { statementsIn } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { lockFinder } from './locks';
import { NO_TICK } from './reasons';
import { doesOpen, mayOpen } from './trading';

/** What is called to look after open positions, by us and by other authors. */
const MANAGEMENT = [
  'Brain_OnTick',
  'CheckHedging',
  'CheckBuyHedgeExit',
  'CheckSellHedgeExit',
  'CheckGridTPSL',
  'CheckGridLevelRecycle',
  'ManageTrailingStops',
  'CheckBuyMaxHold',
  'ManageRisk',
  'CheckRiskLimits',
  'ManageBreakEven',
  'CheckMaxDrawdown',
  'CheckMaxDailyLoss',
  'CheckEquityFloor',
  'ManageOpen',
  'ManageTrailingStop',
  'UpdateTrailingStops',
];
const CALL = new RegExp(`\\b(?:${MANAGEMENT.join('|')})\\s*\\(`, 'g');

/** The names of those that a piece of code calls, in the order above. */
export const managementIn = (piece: string): string[] =>
  MANAGEMENT.filter((name) => new RegExp(`\\b${name}\\s*\\(`).test(piece));

/** Whether what is called may also open trades other than hedges, as by adding to those that lose. */
const addsTrades = (source: SourceView, call: string): boolean => !/hedg/i.test(call) && doesOpen(source, call);

/**
 * Behind the statements of `OnTick` that look after open positions, so that a gate there leaves them alone. What comes
 * after new trades does not count, nor what the compiler may leave out. Where a lock is held, the gate stands behind
 * its end, or else ahead of it: then the positions wait, too.
 */
export function behindManagement(source: SourceView, tick: Place): number {
  const depthAt = (place: number) => branchesAround(source.code, place).length;
  const places = [tick.start];
  let wanted = 0;
  for (const { start, end } of statementsIn(source.code, tick)) {
    const statement = source.code.slice(start, end);
    const rest = statement.replace(CALL, (call) => (addsTrades(source, call) ? call : '('));
    if (mayOpen(source, rest)) break;
    if (depthAt(start) !== depthAt(tick.start)) continue;
    if (rest !== statement) wanted = places.length;
    places.push(end);
  }
  if (!wanted) return tick.start;
  const isLocked = lockFinder(source, tick);
  const isFree = (place: number) => !isLocked(place);
  return places.slice(wanted).find(isFree) ?? places.slice(0, wanted).findLast(isFree) ?? tick.start;
}

/** The other events on which an Expert Advisor may trade by itself. */
const EVENTS = ['OnTimer', 'OnTrade', 'OnTradeTransaction', 'OnBookEvent'];

/** Why lines in `OnTick` would not keep new trades away; nothing where they do. */
export function whyNoGate(source: SourceView): string | undefined {
  if (!source.body('OnTick')) return NO_TICK;
  const other = EVENTS.find((name) => {
    const body = source.body(name);
    return body && doesOpen(source, source.code.slice(body.start, body.end));
  });
  return other && `the source also opens trades in ${other}, where nothing would hold them back`;
}
