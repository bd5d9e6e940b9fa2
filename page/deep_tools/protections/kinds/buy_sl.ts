import { avg, money } from '../../../base/format';
import { areOnOneLine } from '../../../mql_tools/source/reading/same_line';
import { placeBefore } from '../../../mql_tools/source/reading/statements';
import { advisedStop, moveFigures } from '../../../report_analysis/figures/stops';
import { mqlPattern } from '../../../strategy/mql_pattern';
import { pointOf } from '../../report/price_units';
import type { Insertion } from '../../source/changed_source';
import type { Expert } from '../../source/expert';
import type { Findings, Protection } from '../protection';
import code from './buy_sl.mqh';

/** The stop that the TP / SL page advises for these trades, in points. */
function distanceOf({ report }: Findings): number {
  if (report.summary._severalSymbols) return 0;
  return Math.round(advisedStop(moveFigures(report.trades).chosenLoss) / pointOf(report));
}

/** BUY trades that were opened without a stop: the inputs of other authors do not tell. */
const unstopped = ({ profile }: Findings) => profile.buys.filter(({ sl }) => !sl);

const averageLoss = ({ profile }: Findings): number =>
  Math.abs(avg(profile.buyFalls.map(({ price_pnl }) => price_pnl)));

/** Patterns that show that BUY orders have a stop. */
const STOPS = [/(?:BuyStopLoss|BuySL)(?!\w)/i, mqlPattern(/\w\.sl\s*=\s*[^0\s=]/i)];

const hasStop = ({ theirs: { text }, mentions }: Expert): boolean =>
  mentions('BuyHardSL_Pts') || STOPS.some((stop) => stop.test(text)) || areOnOneLine(text, /sl/i, /buy/i);

const REQUEST = mqlPattern(/^[A-Za-z_][\w.]*$/);
const SENT = /\bOrderSend(?:Async)?\s*\(\s*([^,()]*)/g;

/** The place in front of a statement that sends a request, if a stop can still be added there. */
function placeBeforeOrder(code: string, request: string, sent: number): number | undefined {
  const place = placeBefore(code, sent);
  const declared = code.slice(0, sent).matchAll(mqlPattern(`(const\\s+)?MqlTradeRequest\\s*&?\\s*${request}\\b`, 'g'));
  const isFixed = Array.from(declared).at(-1)?.[1] !== undefined;
  if (!place || isFixed) return undefined;
  // In front of `if(Fill(request) && OrderSend(request, result))`, the request is still empty and would get no stop.
  const way = code.slice(place.start, sent).replace(/\bOrderSend\w*\s*\([^()]*\)/g, '');
  return mqlPattern(`\\b${request}\\s*(?:[,)]|\\.\\w+\\s*=[^=])`).test(way) ? undefined : place.at;
}

/** One line in front of each statement that sends a request. */
function addStops({ theirs: { code } }: Expert): Insertion[] | string {
  if (/\.\s*(?:Buy\w*|PositionOpen)\s*\(/.test(code))
    return 'the source buys through CTrade, which sends its own requests';
  if (/\bORDER_TYPE_BUY_(?:LIMIT|STOP)/.test(code)) return 'the source also buys by pending orders';
  const found = new Map<string, Insertion>();
  for (const { 1: sent, index } of code.matchAll(SENT)) {
    const request = sent!.trim();
    const at = REQUEST.test(request) ? placeBeforeOrder(code, request, index) : undefined;
    if (at === undefined) return 'the source sends a request that cannot be added to';
    const lines = `   BP_AddBuyStop(${request});  // [BLUEPRINT] hard BUY stop`;
    found.set(at + lines, { at, lines });
  }
  return found.size ? [...found.values()] : 'the source sends no order requests of its own';
}

export const buySl: Protection = {
  id: 'buy_sl',
  priority: 'critical',
  category: 'Risk — Stop Loss',
  offered(expert, found) {
    const { profile } = found;
    const { settings } = found.report;
    const stops = [settings.BuyStopLoss, settings.BuyStopLossPips].map((value) => String(value ?? ''));
    const isOff = stops.includes('0') || stops.every((value) => !value);
    const isStopped = hasStop(expert) || !unstopped(found).length;
    return profile.buyFalls.length > 3 && isOff && !profile.isScalper && !isStopped;
  },
  card(found, { shape }) {
    const points = distanceOf(found);
    const { holdsThruDrawdown, buys } = found.profile;
    const { length } = unstopped(found);
    const which = length < buys.length ? `${length} of ${buys.length} BUY positions` : 'BUY positions';
    return {
      title: `BUY Stop Loss${points ? ` — ${points} pts (derived from avg loss)` : ''}`,
      desc: `${which} run with no hard stop loss. Average BUY loss is ${money(averageLoss(found))}.${points ? ` A hard SL of ${points} pts limits damage on each losing position without disrupting the strategy signal exit.` : ''}`,
      impact: 'Ends a BUY that moves clearly further the wrong way than losing trades did on average',
      note: holdsThruDrawdown
        ? '⚠ This strategy holds through drawdown — SL may close recoverable positions. Test carefully.'
        : shape.hasAI
          ? 'Safe — AI engine entry logic unchanged; only SL level added to OrderSend'
          : undefined,
      enabled: !holdsThruDrawdown,
    };
  },
  group: 'BUY Stop Loss',
  inputs: (found) => [
    { type: 'int', name: 'BuyHardSL_Pts', value: String(distanceOf(found)), caption: 'Hard SL in points (0=disabled)' },
  ],
  code,
  exitsSingly: true,
  insertions: (expert, found) =>
    distanceOf(found) > 0 ? addStops(expert) : 'the losing trades do not tell how far the price went',
};
