/** What the forms' readers return: the generator, the configuration file and the Strategy Lab read these records. */
import type { AdvancedParameter } from './conditions/advanced_parameters';

/** One condition on one timeframe, as every reader of a strategy sees it. */
export interface ConditionRecord {
  timeframe: string;
  indicator: string;
  component: string;
  operator: string;
  compareType: string;
  compareValue: string;
  compareComponent: string;
  compareTimeframe: string;
  /** Joins the record to the one that follows it. */
  logic: string;
  /** The place of its row in the list, from 1: several records can come from one row. Older files lack it. */
  row?: string;
}

export type AdvancedRecord = ConditionRecord & { advType: string } & Record<AdvancedParameter, string>;

/** Either of them; a standard one lacks the fields of the advanced ones. */
export type ConditionRow = ConditionRecord & Partial<AdvancedRecord>;

/** In the time of the broker's server. */
export interface TimeWindow {
  startHour: number;
  startMin: number;
  endHour: number;
  endMin: number;
  action: 'trade' | 'noTrade';
}

/** A window that ends before it starts runs over midnight; in one that ends at its start lies no moment. */
export const isEmptyWindow = ({ startHour, startMin, endHour, endMin }: TimeWindow): boolean =>
  startHour * 60 + startMin === endHour * 60 + endMin;
/** Only these keep an Expert Advisor from trading. */
export const blocksHours = (window: TimeWindow): boolean => window.action === 'noTrade' && !isEmptyWindow(window);

/** An Expert Advisor keeps this many levels of a direction. */
export const MOST_LEVELS = 50;

export interface GridTier {
  count: number;
  spacing: number;
  lotSize: number;
  tp1: number;
  sl1: number;
  tp2: number;
  sl2: number;
  tp1Pct: number;
  tp2Pct: number;
}

export interface NewsEvent {
  name: string;
  /** "2026.01.09" and "13:30", UTC. */
  date: string;
  time: string;
  dateTime: string;
  currency: string;
  impact: string;
}

declare global {
  interface PageNames {
    /** What the last successful fetch of the news calendar kept. */
    fetchedNewsEvents: NewsEvent[];
  }
}

/** "2026.01.09" and "13:30" as a moment that exists: JavaScript takes 30 February for 2 March, MQL5 refuses it. */
export function momentOf({ date, time }: NewsEvent): Date | undefined {
  const moment = new Date(`${date.replaceAll('.', '-')}T${time}Z`);
  const exists =
    !Number.isNaN(moment.getTime()) && moment.toISOString().slice(0, 16).replaceAll('-', '.') === `${date}T${time}`;
  return exists ? moment : undefined;
}

export interface CustomIndicatorSlot {
  /** File name in the terminal's Indicators folder. */
  name: string;
  label: string;
  /** An MQL5 constant, such as PERIOD_H1. */
  tf: string;
  bufIdx: number;
  buf2Idx: number;
  shift: number;
  totalBufs: number;
  buyCond: string;
  buyLevel: number;
  sellCond: string;
  sellLevel: number;
  role: string;
  params: { name: string; type: string; value: string }[];
}
