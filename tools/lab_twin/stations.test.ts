import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { flat } from '../../page/base/settings';
import { INPUT_OF } from '../../page/ea_codegen/control_inputs';
import { formWith } from '../../page/ea_codegen/testing';
import type { Control } from '../../page/strategy/control_kinds';
import { FILE, type FileKey } from '../../page/strategy/file_keys';
import { SINGLE_CONTROLS } from '../../page/strategy/single_controls';
import { customConfig } from '../../page/strategy_lab/inputs/custom_config';
import { tipOf } from '../../page/tips';
import { runLab } from './python';

type Id = keyof typeof SINGLE_CONTROLS;

/** What may do without a station. Of these a switch or a button has the tip, or the caption says it all. */
const NO_TIP = /^(sizingMode|useCandles|enableBrainV4|gridEnableRetrigger|sellGridEnableRetrigger)$/;
/** The page alone reads the first three kinds. The others change the source together with another control. */
const NO_LINE =
  /^(avoid(NFP|GDP|FOMC|CPI|Interest|Retail)|news(EventCount|Currency)|userTimezone|enableBrainV4|maxDailyLossPercent)$/;
/** Virar Intelligence does nothing in the Strategy Tester, whose reports are compared with the forms. */
const NO_INPUT = /^b4-/;

const reviewed = (name: string) =>
  readFileSync(join(import.meta.dirname, '../../page/ea_codegen/reviewed', name), 'utf8');
const source = reviewed('everything_on.mq5').replace(/\/\/.*/g, '');
/** What changes with each control: fields of the record, and lines of the source below them. */
const changes = new Map(
  Array.from(reviewed('each_control.txt').matchAll(/^(\S+): (.*?)(?: \(file.*)?((?:\n .*)*)$/gm), (part) => [
    part[1],
    { fields: part[2]!.split(', '), lines: part[3]! },
  ]),
);

/** The input that holds a tick or a number as it stands in the forms, where the Expert Advisor reads it. */
function inputIn(lines: string, { kind }: Control): string | undefined {
  const declared = new RegExp(`input ${kind === 'number' ? '(?:int|double)' : 'bool'} (\\w+) = `).exec(lines)?.[1];
  return declared && source.split(new RegExp(`\\b${declared}\\b`)).length > 2 ? declared : undefined;
}

test('every control has its stations: see the head of page/strategy/single_controls.ts', async () => {
  const keys = Object.values<readonly FileKey[]>(FILE).flat();
  const [sent, defaults] = [flat(customConfig(formWith())), flat(await runLab<object>('defaults', {}))];

  function* lackedBy(id: Id): Generator<string> {
    const control: Control = SINGLE_CONTROLS[id];
    const tip = tipOf(control.kind === 'radio' ? `${id}:${control.value}` : id);
    if (keys.filter((key) => key.control === id).length !== 1) yield 'its key in page/strategy/file_keys.ts';
    if (!tip && !NO_TIP.test(id)) yield 'its tip in page/tips';
    const change = changes.get(id);
    if (!change) return yield 'its place in page/custom_build/pages';
    const { fields, lines } = change;
    if (!lines && !NO_LINE.test(id) && !tip?.includes('generated EA'))
      yield `its ${fields[0] === '-' ? 'field in page/strategy/read_strategy.ts' : 'input in page/ea_codegen/features'}, or a remark in page/strategy/not_in_ea.ts`;
    const input = inputIn(lines, control);
    if (input && !INPUT_OF[id] && !NO_INPUT.test(id)) yield `"${input}" in page/ea_codegen/control_inputs.ts`;
    for (const field of fields)
      if (field in sent && !(field in defaults)) yield `"${field}" in py_engine/engines/custom/defaults.py`;
  }
  const ids = Object.keys(SINGLE_CONTROLS) as Id[];
  const lacking = ids.flatMap((id) => Array.from(lackedBy(id), (station) => `${id} lacks ${station}`));
  assert.ok(!lacking.length, `${lacking.join('\n')}\nWhen that is mended: UPDATE=1 npm test -- ea_codegen`);
});
