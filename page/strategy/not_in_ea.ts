import { PATTERNS } from './patterns';
import { hasMoment, isEmptyWindow, type NewsEvent, type Side, type TimeWindow } from './records';
import { SLOTS } from './slot_fields';

/** Reads the form: the page gives one, so that this table needs no page. */
export interface Reader {
  on(id: string): boolean;
  text(id: string): string;
  number(id: string): number;
  timeWindows(): TimeWindow[];
  newsEvents(): NewsEvent[];
}

interface NotInEa {
  /** The control that carries the remark. */
  control?: string;
  remark?: string;
  /** What the notice after a generation calls it. */
  name: string;
  inUse(form: Reader): boolean;
}

const whenTicked = (control: string, name: string): NotInEa => ({ control, name, inUse: ({ on }) => on(control) });

const hedgeExit = (side: Side, label: string): NotInEa[] => [
  {
    control: `${side}HedgeExitTimeLimit`,
    name: `${label} hedge exit: time limit`,
    inUse: ({ on }) => on('enableHedgeExit') && on(`${side}HedgeExitTimeLimit`),
  },
  {
    control: `${side}HedgeExitMinProfitPips`,
    name: `${label} hedge exit: minimum profit in pips or points`,
    inUse: ({ on, number }) =>
      on('enableHedgeExit') && on(`${side}HedgeExitFixedProfit`) && number(`${side}HedgeExitMinProfitPips`) > 0,
  },
];

const reversal = (side: Side, label: string): NotInEa => ({
  control: `${side}HedgeIndicator`,
  name: `Hedge trigger ${label}: the chosen indicator signal`,
  remark: 'The generated EA has no choice of signal: it hedges at half the trigger loss.',
  inUse: ({ on, text }) => on('enableHedging') && text('hedgingMethod') !== 'fixedLoss',
});

const customIndicator = (slot: number): NotInEa[] => [
  {
    name: `Custom Indicator ${slot + 1} (it has no file name)`,
    inUse: ({ on, text }) => on(`ci-${slot}-enabled`) && !text(`ci-${slot}-name`).trim(),
  },
  {
    control: `ci-${slot}-role`,
    name: `Custom Indicator ${slot + 1} with the role "Exit Only"`,
    remark: 'The generated EA asks custom indicators for entries only.',
    inUse: ({ on, text }) => on(`ci-${slot}-enabled`) && text(`ci-${slot}-role`) === 'exit_only',
  },
];

/**
 * Settings that a generated EA lacks. Each shows its remark beside its control, and the dialog with the new source
 * names those in use: nobody may trust a protection that is not there.
 */
const NOT_IN_EA: readonly NotInEa[] = [
  {
    name: 'Risk Per Trade (it is 0: every trade takes the fixed Lot Size)',
    inUse: ({ text, number }) => text('sizingMode') === 'risk' && number('riskPerTradePct') <= 0,
  },
  whenTicked('enableMaxConsecutiveLosses', 'Max Consecutive Losses'),
  whenTicked('enableMaxWeeklyLoss', 'Max Weekly Loss'),
  whenTicked('enableStopOnProfit', 'Daily Profit Target'),
  reversal('buy', 'BUY→SELL'),
  reversal('sell', 'SELL→BUY'),
  {
    control: 'buyHedgeLotSize',
    name: 'BUY Hedge Size (the SELL Hedge Size serves both sides)',
    remark: 'The generated EA takes the SELL Hedge Size for both sides.',
    inUse: ({ on, number }) => on('enableHedging') && number('buyHedgeLotSize') !== number('sellHedgeLotSize'),
  },
  ...hedgeExit('buy', 'BUY'),
  ...hedgeExit('sell', 'SELL'),
  {
    control: 'enablePriceMovement',
    name: 'Candle monitoring: price distance from entry',
    inUse: ({ on }) => on('enableCandleMonitoring') && on('enablePriceMovement'),
  },
  {
    control: 'monitorContinuous',
    name: 'Candle monitoring: continuous',
    inUse: ({ on }) => on('enableCandleMonitoring') && on('monitorContinuous'),
  },
  {
    name: 'Avoid Trading During News (no fetched news events to avoid)',
    inUse: ({ on, newsEvents }) => on('avoidNews') && !(on('useAINewsCalendar') && newsEvents().some(hasMoment)),
  },
  {
    name: 'News events whose date or time cannot be read',
    inUse: ({ on, newsEvents }) => on('avoidNews') && on('useAINewsCalendar') && !newsEvents().every(hasMoment),
  },
  {
    name: 'A custom time window that does not end after it starts',
    inUse: ({ timeWindows }) => timeWindows().some(isEmptyWindow),
  },
  {
    name: 'A custom time window with "Trade During This Time" (it blocks no other hours)',
    inUse: ({ timeWindows }) => timeWindows().some(({ action }) => action === 'trade'),
  },
  {
    name: 'Candlestick patterns (the Candle Filters switch is off)',
    inUse: ({ on }) => !on('useCandles') && PATTERNS.some(({ tick }) => on(tick)),
  },
  ...SLOTS.flatMap(customIndicator),
];

const REMARK = 'Not in the generated EA.';

/** What stands beside a control that the generated EA does not follow. */
export const remarkOf = (control: string): string | undefined => {
  const row = NOT_IN_EA.find((setting) => setting.control === control);
  return row && (row.remark ?? REMARK);
};

export const inUseButMissing = (form: Reader): string[] =>
  NOT_IN_EA.filter((setting) => setting.inUse(form)).map(({ name }) => name);
