import type { Contribution } from '../../contribution';
import { lines } from '../../mql';

/** The functions of conditions that look at several bars. */
export const advancedRows: Contribution = {
  on: ({ strategy }) => strategy.parts.some(({ functions }) => functions),
  title: 'ADVANCED CONDITIONS',
  functions: ({ strategy }) => lines(...strategy.parts.map((row) => row.functions)),
};
