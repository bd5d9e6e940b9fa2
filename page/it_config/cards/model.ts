import type { Value } from '../../base/html';
import type { Style } from '../engine_styles';

/** One engine input. Markup, preset line, start value and bounds all follow from it. */
export interface Row {
  /** The input's name in MetaTrader 5. */
  name: string;
  kind: 'switch' | 'number' | 'list' | 'text';
  /** As the preset writes it: '0.10' stays '0.10'. */
  start: string;
  label: string;
  unit?: string;
  min?: string;
  max?: string;
  options?: Options;
  placeholder?: string;
  /** What must be set for this row to have an effect. */
  cond?: string;
}

export type Options = readonly (readonly [value: string, label: string])[];

export interface Panel {
  title: string;
  /** What the whole panel does, behind a help badge at its title. Titles of books and of most master switches need none. */
  tip?: string;
  /** Makes the panel a book: its one-line description. */
  about?: string;
  /** The first row is a switch and stands in the title row. */
  master?: true;
  /** A remark below the rows. */
  foot?: Value;
  rows: readonly (Row | { subhead: string })[];
}

export interface Section {
  title: string;
  /** What a change in this section costs or gains, behind a help badge at its title. */
  tip: string;
  note: Value;
  warning?: Value;
  panels: readonly Panel[];
}

export interface Card {
  style: Style;
  id: string;
  title: string;
  tip: string;
  chips: readonly string[];
  /** Text of the box "Certified — 2026". */
  certified: Value;
  warning?: Value;
  sections: readonly Section[];
}

/** Ends the box "Certified — 2026" of a card without figures. */
export const NO_RESULTS =
  'No results are quoted here: run the exported preset in the MetaTrader 5 tester on your broker’s ticks before you trade it.';

export const onOff = (name: string, on: boolean, label: string): Row => ({
  name,
  kind: 'switch',
  start: String(on),
  label,
});

export const number = (name: string, start: string, label: string, unit?: string): Row => ({
  name,
  kind: 'number',
  start,
  label,
  unit,
});

export const list = (name: string, start: string, label: string, options: Options): Row => ({
  name,
  kind: 'list',
  start,
  label,
  options,
});

export const text = (name: string, start: string, label: string, placeholder?: string): Row => ({
  name,
  kind: 'text',
  start,
  label,
  placeholder,
});

/** Marks rows that have an effect only under a condition. */
export const only = (cond: string, ...rows: Row[]): Row[] => rows.map((row) => ({ ...row, cond }));

export const TIMEFRAMES = ['M5', 'M15', 'M30', 'H1', 'H4'] as const;
export type Timeframe = (typeof TIMEFRAMES)[number];
