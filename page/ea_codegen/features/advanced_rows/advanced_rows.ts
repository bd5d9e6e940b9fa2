import type { CompiledRow } from '../../conditions/compiled_row';
import type { Context, Contribution, Write } from '../../contribution';
import { lines } from '../../mql';

const all =
  (part: 'globals' | 'functions' | 'refresh' | 'forget', isWanted = (_: CompiledRow, _of: Context) => true): Write =>
  (c) =>
    lines(...c.strategy.parts.filter((row) => isWanted(row, c)).map((row) => row[part]));

/** Whether a row is updated at each read of the indicators, as hedge exits need. The others wait for the signals. */
const isReadWithSeries = (row: CompiledRow, { strategy: { hedgeExit, hedgeExitsReadSeries } }: Context): boolean =>
  !hedgeExitsReadSeries || hedgeExit.BUY.parts.includes(row) || hedgeExit.SELL.parts.includes(row);

/** The functions and the memory of conditions that look at several bars. */
export const advancedRows: Contribution = {
  on: ({ strategy }) => strategy.parts.some(({ functions }) => functions),
  title: 'ADVANCED CONDITIONS',
  globals: all('globals'),
  functions: all('functions'),
  steps: {
    refresh: all('refresh', isReadWithSeries),
    signals: all('refresh', (row, c) => !isReadWithSeries(row, c)),
    forget: all('forget'),
  },
};
