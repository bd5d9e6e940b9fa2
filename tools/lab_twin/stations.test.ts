import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { flat } from '../../page/base/settings';
import { INPUT_OF } from '../../page/ea_codegen/control_inputs';
import { EVERYTHING, formWith, sourceWith } from '../../page/ea_codegen/testing';
import { changesOfEach, REVIEWED } from '../../page/ea_codegen/testing/each_control';
import type { Control } from '../../page/strategy/control_kinds';
import { FILE, type FileKey } from '../../page/strategy/file_keys';
import { SINGLE_CONTROLS } from '../../page/strategy/single_controls';
import { customConfig } from '../../page/strategy_lab/inputs/custom_config';
import { tipOf } from '../../page/tips';
import { CHEAP_FORMS, FORMS, TREND, WEEKEND_FORMS } from './forms';
import { runLab } from './python';

type Id = keyof typeof SINGLE_CONTROLS;

/** What may do without a station. Of these a switch or a button has the tip, or the caption says it all. */
const NO_TIP = /^(sizingMode|useCandles|enableBrainV4|gridEnableRetrigger|sellGridEnableRetrigger)$/;
/** The page alone reads the first three kinds. The others change the source together with another control. */
const NO_LINE =
  /^(avoid(NFP|GDP|FOMC|CPI|Interest|Retail)|news(EventCount|Currency)|userTimezone|enableBrainV4|maxDailyLossPercent)$/;
/** Virar Intelligence does nothing in the Strategy Tester, whose reports are compared with the forms. */
const NO_INPUT = /^b4-/;

/**
 * The Lab runs neither the trader's MQL5 nor Virar Intelligence, and names trade nothing. The Expert Advisor has no rule
 * for the other three kinds either.
 */
const NO_TRIAL = /^(manual\w+|\w+Manual|b4-.*|eaSlug|magicNumber|enablePriceMovement|minMoveAt\d+|monitorContinuous)$/;

const source = sourceWith(...EVERYTHING).replace(/\/\/.*/g, '');

/** The input that holds a tick or a number as it stands in the forms, and how often the whole source names it. */
function inputIn(lines: string, { kind }: Control): [name?: string, count?: number] {
  const name = new RegExp(`input ${kind === 'number' ? '(?:int|double)' : 'bool'} (\\w+) = `).exec(lines)?.[1];
  return name ? [name, source.split(new RegExp(`\\b${name}\\b`)).length - 1] : [];
}

test('every control has its stations: see the head of page/strategy/single_controls.ts', async () => {
  const keys = Object.values<readonly FileKey[]>(FILE).flat();
  const [sent, defaults] = [flat(customConfig(formWith())), flat(await runLab<object>('defaults', {}))];
  const plain = flat(formWith(TREND));
  const trials = Object.values({ ...FORMS, ...CHEAP_FORMS, ...WEEKEND_FORMS }).map((changes) =>
    flat(formWith(...changes)),
  );
  const isTried = (field: string) => trials.some((trial) => trial[field] !== plain[field]);

  /** `change`: the fields of the record that change with the control, and the lines of the source. */
  function* lackedBy(id: Id, change?: { fields: string[]; lines: string }): Generator<string> {
    const control: Control = SINGLE_CONTROLS[id];
    const tip = tipOf(control.kind === 'radio' ? `${id}:${control.value}` : id);
    const { fields, lines } = change ?? { fields: [], lines: '' };
    const isInSource = !NO_LINE.test(id) && !tip?.includes('generated EA');
    if (keys.filter((key) => key.control === id).length !== 1) yield 'its key in page/strategy/file_keys.ts';
    if (!tip && !NO_TIP.test(id)) yield 'its tip in page/tips';
    if (!change) yield 'its place in page/custom_build/pages';
    if (!change && 'on' in control)
      yield 'its place in page/custom_build/config/reset.ts, unless it stands behind another switch';
    if (isInSource && !fields.length) yield 'its field in page/strategy/read_strategy.ts';
    if (isInSource && !lines)
      yield 'its input and rule in page/ea_codegen/features (assembly.ts and places.ts say where they go), or a remark in page/strategy/not_in_ea.ts';
    const [input, count] = inputIn(lines, control);
    if ('on' in control && count === 0)
      yield 'its switch in page/ea_codegen/testing/switches.ts, with which tests compile its code';
    // An input that is only declared does nothing.
    if (input && count !== 1 && !INPUT_OF[id] && !NO_INPUT.test(id))
      yield `"${input}" in page/ea_codegen/control_inputs.ts`;
    for (const field of fields)
      if (field in sent && !(field in defaults)) yield `"${field}" in py_engine/engines/custom/defaults.py`;
    if (isInSource && !NO_TRIAL.test(id) && !fields.some(isTried))
      yield `its ${fields.length ? '' : 'default and '}rule in py_engine/engines/custom, and a trial in tools/lab_twin/forms.ts in which it counts`;
  }
  /** `text` tells what each control changes. */
  const lackedIn = (text: string): string[] => {
    const changes = new Map(
      Array.from(text.matchAll(/^(\S+): (.*?)(?: \(file.*)?((?:\n .*)*)$/gm), ([, id, fields, lines]) => [
        id,
        { fields: fields!.split(', ').filter((field) => field !== '-'), lines: lines! },
      ]),
    );
    const ids = Object.keys(SINGLE_CONTROLS) as Id[];
    return ids.flatMap((id) => Array.from(lackedBy(id, changes.get(id)), (station) => `${id} lacks ${station}`));
  };
  let lacking = lackedIn(readFileSync(REVIEWED, 'utf8'));
  // That text may be older than the forms. To read them takes longer.
  if (lacking.length) lacking = lackedIn(await changesOfEach());
  assert.ok(!lacking.length, `${lacking.join('\n')}\nWhen that is mended: UPDATE=1 npm test -- ea_codegen`);
});
