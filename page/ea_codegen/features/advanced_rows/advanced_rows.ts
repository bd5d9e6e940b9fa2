import type { CompiledRow } from '../../conditions/compiled_row';
import type { Contribution, Write } from '../../contribution';
import { lines } from '../../mql';

const all =
  (part: 'globals' | 'functions' | 'refresh' | 'forget'): Write =>
  ({ strategy }) =>
    lines(...strategy.parts.map((row: CompiledRow) => row[part]));

/** The functions and the memory of conditions that look at several bars. */
export const advancedRows: Contribution = {
  on: ({ strategy }) => strategy.parts.some(({ functions }) => functions),
  title: 'ADVANCED CONDITIONS',
  globals: all('globals'),
  functions: all('functions'),
  steps: { refresh: all('refresh'), forget: all('forget') },
};
