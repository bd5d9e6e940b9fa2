import type { AdvancedRecord } from './advanced_row';
import type { ConditionRecord } from './condition_choices';

/** What the forms' readers return: the generator, the configuration file and the Strategy Lab read these records. */

export type Timeframe = 'M1' | 'M5' | 'M15' | 'M30' | 'H1' | 'H4' | 'D1';

/** A condition on one timeframe; a standard one lacks the fields of the advanced ones. */
export type ConditionRow = ConditionRecord & Partial<AdvancedRecord>;

/** In the time of the broker's server. */
export interface TimeWindow {
  startHour: number;
  startMin: number;
  endHour: number;
  endMin: number;
  action: 'trade' | 'noTrade';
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
