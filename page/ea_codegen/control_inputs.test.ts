import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { INPUT_OF } from './control_inputs';

test('each control changes the input that is said to hold it', () => {
  const changes = readFileSync(join(import.meta.dirname, 'reviewed/each_control.txt'), 'utf8');
  const linesOf = new Map(changes.split(/\n(?=\S)/).map((part) => [/^[^:]*/.exec(part)![0], part]));
  // Hedging changes more lines than are listed there, and of a day's two limits one is declared.
  const unlisted = ['enableHedging', 'maxDailyLossPercent'];
  const wrong = Object.entries(INPUT_OF).filter(
    ([control, input]) => !unlisted.includes(control) && !linesOf.get(control)?.match(`input \\w+ ${input} = `),
  );
  assert.deepEqual(wrong, []);
});
