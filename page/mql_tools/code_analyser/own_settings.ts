import { idleInputs } from '../source/findings/idle_inputs';
import type { SourceView } from '../source/reading/view';
import { countRows, DAYS, timeframesIn, valuesAfter } from './values';

/** Timeframes that our Expert Advisors name for bars, days, the log and the risk in ATRs, whatever the forms say. */
const HOUSEKEEPING = /(?:iTime\(TradeSymbol, |SL_FetchATR\(|RiskAtrTF = )PERIOD_\w+/g;

const SIDES = { BUY: 'CheckBuyEntry', SELL: 'CheckSellEntry' };

/** Which part of a bar a check waits for, as the forms name it. */
function timingOf(source: SourceView, check: string): string {
  const place = source.body(check);
  if (!place) return '';
  const moment = source.code.slice(place.start, place.end).match(/IsCandle(Start|Middle|End)|IsNewBar/);
  return moment ? (moment[1]?.toLowerCase() ?? 'newbar') : 'any';
}

function tradingDays(source: SourceView): string[] {
  if (!source.body('IsTradingTimeAllowed')) return [];
  const notes = valuesAfter(source, 'TradingTimeNote\\(\\d+, ', 'text');
  return DAYS.filter((day) => !notes.includes(`No trading on ${day}`)).map((day) => day.slice(0, 3));
}

/** Settings that sources of this application mostly have in their code, and those of other authors in inputs. */
export function ownSettings(source: SourceView) {
  const { code } = source;
  const idle = idleInputs(source);
  const unlessIdle = (name: string) => (idle.has(name) ? '0' : (source.input(name)?.value ?? '0'));
  const sides = Object.entries(SIDES).flatMap(([side, check]) => (source.body(check) ? side : []));
  const isBuildMagic = source.input('MagicNumber')?.value === 'QVX_BUILD_MAGIC';
  const magic = isBuildMagic && code.match(/#define QVX_BUILD_MAGIC (\d+)/)?.[1];
  const pause = code.match(/minutes > (\d+) \|\| minutes < -(\d+)/);
  return {
    ...(magic && { magic: `${magic}, unless a build brings its own` }),
    ...(sides.length > 0 && { direction: sides.length > 1 ? sides.join(' and ') : `${sides[0]} only` }),
    buyTP: unlessIdle('BuyTakeProfit'),
    buySL: unlessIdle('BuyStopLoss'),
    sellTP: unlessIdle('SellTakeProfit'),
    sellSL: unlessIdle('SellStopLoss'),
    timeframes: timeframesIn(code.replace(HOUSEKEEPING, '')),
    buyEntries: countRows(source, 'BUY', 'ENTRY[ \\t]+CONDITION'),
    sellEntries: countRows(source, 'SELL', 'ENTRY[ \\t]+CONDITION'),
    avoidsNews: source.uses('IsNewsTime'),
    newsBefore: pause?.[1] ?? '',
    newsAfter: pause?.[2] ?? '',
    tradingDays: tradingDays(source),
    candleFilters: ['CandlePatternGateOK', 'CheckEntryTiming', 'EnableCandleMonitoring'].some((name) =>
      source.uses(name),
    ),
    candleEntry: timingOf(source, 'CheckEntryTiming'),
    candleExit: timingOf(source, 'CheckExitTiming'),
  };
}
