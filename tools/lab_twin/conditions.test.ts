// The Lab reads indicators and candles, and judges conditions, as the Expert Advisor does.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { generateMQL5Code } from '../../page/ea_codegen/assembly';
import { candleCall } from '../../page/ea_codegen/conditions/candle_reads';
import { arrayName } from '../../page/ea_codegen/conditions/series';
import { compileStrategy } from '../../page/ea_codegen/conditions/strategy';
import { conditionRow, formWith, probed, SWITCHES } from '../../page/ea_codegen/testing';
import { periodOf } from '../../page/ea_codegen/timeframes';
import { COMPONENTS } from '../../page/strategy/conditions/choices';
import { customConfig } from '../../page/strategy_lab/inputs/custom_config';
import { COMPARISONS } from './conditions';
import { livelyMarket } from './market';
import { runLab } from './python';

const TIMEFRAMES = ['M5', 'M15'] as const;
const READS = TIMEFRAMES.flatMap((timeframe) =>
  Object.entries(COMPONENTS).flatMap(([indicator, components]) =>
    components.map((component) => ({
      component: [timeframe, indicator, component],
      code:
        indicator === 'Candle'
          ? candleCall(component)!(periodOf(timeframe), 1)
          : `${arrayName(indicator, component, timeframe)}[1]`,
    })),
  ),
);
const NAMES = [...READS.map(({ component }) => component.join(' ')), ...Object.keys(COMPARISONS)];

test('the same values, and the same conditions hold', async () => {
  // A third digit, so that no two highs are equal
  const { text, start } = livelyMarket({ history: 7000, minutes: 4000, digits: 3 });
  const rows = Object.values(COMPARISONS).map(conditionRow);
  const form = formWith(SWITCHES.indicators!, {
    buyExitConditions: rows,
    // The terminal then draws it where it is computed.
    indParams: { alligator: { lipsShift: 0 } },
    manualGlobalVars: `// ${READS.map(({ code }) => code).join(' ')}`,
    timeFilters: { london: { enabled: false }, newYork: { enabled: false } },
  });
  const conditions = compileStrategy(form).exit.BUY.parts;
  const prints = [...READS, ...conditions].map(({ code }) => `text += " " + DoubleToString(${code}, 8);`);
  const printed = await probed(
    generateMQL5Code(form),
    `string text = "at " + (string)(long)TimeCurrent();\n${prints.join('\n')}\nPrint(text);`,
    { bars: text, settings: { start, timeframe: 'M5', digits: 3 } },
  );
  const lines = printed.filter((line) => line.startsWith('at ')).map((line) => line.slice(3).split(' ').map(Number));
  const moments = lines.map(([moment]) => moment!);
  assert.equal(moments.length, 800);

  const answers = await runLab<(number | boolean)[][]>('judge', {
    ...customConfig(form),
    text,
    point: 0.001,
    timeframes: TIMEFRAMES,
    components: READS.map(({ component }) => component),
    rows,
    moments,
  });
  for (const [column, name] of NAMES.entries()) {
    const differ = lines.flatMap(([moment, ...values], line) => {
      const [expected, found] = [values[column]!, Number(answers[line]![column])];
      return Math.abs(expected - found) < 1e-6 ? [] : [`${found} instead of ${expected} at ${moment}`];
    });
    assert.deepEqual(differ.slice(0, 5), [], `${name}, ${differ.length} times`);
  }
  for (const [index, name] of Object.keys(COMPARISONS).entries()) {
    const held = answers.filter((answer) => answer[READS.length + index]).length;
    assert.ok(held > 0 && held < moments.length, `${name}: ${held} times`);
  }
});
