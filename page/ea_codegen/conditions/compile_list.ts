import type { ConditionRow } from '../../strategy/records';
import { FormError } from '../form_reading';
import { advancedRow } from './advanced_row';
import { compartmentRow } from './compartment_row';
import type { CompiledRow } from './compiled_row';
import { standardRow } from './standard_row';

declare global {
  interface PageNames {
    /** One list as an expression. The maps of timeframes are the generator's own, whatever a caller hands over. */
    generateConditionCode: (
      conditions: readonly ConditionRow[],
      tfMap?: Record<string, string>,
      periodMap?: Record<string, string>,
      isEntry?: boolean,
      listKey?: string,
    ) => string;
  }
}

/** A list of condition rows as MQL5. */
export interface CompiledList {
  /** One boolean expression. */
  expression: string;
  /** One line for each row that compiled. */
  rows: string[];
  /** What the rows need of the rest of the source. */
  parts: CompiledRow[];
}

export interface ListKind {
  /** As the page names it. */
  title: string;
  /** Marks the functions of its rows. */
  key: string;
  isEntry: boolean;
}

function compileRow(row: ConditionRow, index: number, { title, key }: ListKind): CompiledRow | undefined {
  try {
    if (row.advType === 'compartment') return compartmentRow(row, key.startsWith('s'));
    return row.advType ? advancedRow(row, `${key.replace(/[^A-Za-z0-9]/g, '')}_${index}`) : standardRow(row);
  } catch (error) {
    const subject = row.advType === 'compartment' ? row.advIeRead : `${row.indicator} ${row.component}`;
    const reason = error instanceof Error ? error.message : error;
    throw new FormError(`${title}, "${subject} on ${row.timeframe}": ${reason}.`);
  }
}

/** AND binds before OR; a row that says END counts as AND when others follow it. */
function join(terms: { code: string; logic: string }[]): string {
  const groups: string[][] = [[]];
  for (const [index, { code }] of terms.entries()) {
    if (terms[index - 1]?.logic === 'OR') groups.push([]);
    groups.at(-1)!.push(code);
  }
  const chain = (codes: string[], operator: string) =>
    codes.length > 1 ? `(${codes.join(` ${operator} `)})` : codes.join();
  return chain(
    groups.map((codes) => chain(codes, '&&')),
    '||',
  );
}

/** Without rows an entry is always wanted and an exit never; rows of which none compiles want neither. */
export function compileList(rows: readonly ConditionRow[], kind: ListKind): CompiledList {
  const compiled = rows.flatMap((row, index) => {
    const part = compileRow(row, index, kind);
    return part ? [{ ...part, logic: row.logic }] : [];
  });
  const connector = (index: number) =>
    index === compiled.length - 1 ? '' : compiled[index]!.logic === 'OR' ? ' OR' : ' AND';
  return {
    expression: compiled.length ? join(compiled) : String(kind.isEntry && rows.length === 0),
    rows: compiled.map(({ words }, index) => words + connector(index)),
    parts: compiled,
  };
}

export const generateConditionCode: typeof window.generateConditionCode = (
  conditions,
  _tfMap,
  _periodMap,
  isEntry = false,
  key = 'x',
) => compileList(conditions, { title: 'Conditions', key, isEntry }).expression;
