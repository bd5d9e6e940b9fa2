// A trial of twin.test.ts proves nothing where a limit is never reached: both sides then trade as if it were off.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { flat, type Setting } from '../../page/base/settings';
import { formWith } from '../../page/ea_codegen/testing';
import { customConfig } from '../../page/strategy_lab/inputs/custom_config';
import { CHEAP_FORMS, FORMS, TREND, WEEKEND_FORMS } from './forms';
import { market, withWeekend } from './market';
import { labTrades } from './trades';

/**
 * What needs no trial here. `conditions.ts` has trials of indicators, entry conditions and patterns. The Lab runs no MQL5 of
 * the trader's. The forms have no control for two settings, and the Expert Advisor no rule for some others.
 */
const ELSEWHERE = /^(indParams|buyEntryConditions|candleTiming\.patterns)\b/;
const OWN_CODE = /^(manualLogic|customIndicatorCount)\b/;
const NO_CONTROL = /\.(pauseOnly|hedgeSlPips)$/;
const NO_RULE = /\.(continuous|priceMovement\.enabled|buyLotPct)$/;
const isLeftOut = (field: string) => [ELSEWHERE, OWN_CODE, NO_CONTROL, NO_RULE].some((some) => some.test(field));

const PLAIN = flat(customConfig(formWith(TREND)));

/** A copy of the configuration with another value in one place: "timeFilters.news.enabled". */
function changed<Config extends object>(config: Config, field: string, value: Setting): Config {
  const copy = structuredClone(config);
  const path = field.split('.');
  const last = path.pop()!;
  const record = path.reduce((part: any, key) => part[key], copy);
  record[last] = Array.isArray(record[last]) ? JSON.parse(String(value)) : value;
  return copy;
}

/** The settings of which no trial takes notice in so many minutes. */
async function idleIn(minutes: number, fields: readonly string[]): Promise<string[]> {
  const trials = [
    { forms: FORMS, prices: market({ minutes }) },
    { forms: CHEAP_FORMS, prices: market({ minutes, price: 80 }) },
    { forms: WEEKEND_FORMS, prices: withWeekend(market({ minutes })) },
    { forms: WEEKEND_FORMS, prices: withWeekend(market({ minutes }), 4) },
  ].flatMap(({ forms, prices }) =>
    Object.values(forms).map((changes) => {
      const config = customConfig(formWith(...changes));
      const tradesOf = async (settings: object) => JSON.stringify(await labTrades(settings, prices));
      let trades: Promise<string> | undefined;
      const needs = async (field: string) => {
        trades ??= tradesOf(config);
        return (await tradesOf(changed(config, field, PLAIN[field]!))) !== (await trades);
      };
      return { settings: flat(config), needs };
    }),
  );
  const idle: string[] = [];
  for (const field of fields) {
    let counts = false;
    for (const { settings, needs } of trials) counts ||= settings[field] !== PLAIN[field] && (await needs(field));
    if (!counts) idle.push(field);
  }
  return idle;
}

test('each setting counts in a trial: without it, the Lab trades otherwise there', async () => {
  const fields = Object.keys(PLAIN).filter((field) => !isLeftOut(field));
  // Most of them count on the first day, which takes a quarter of the time.
  const idle = await idleIn(6000, await idleIn(1500, fields));
  assert.ok(
    !idle.length,
    `${idle.join('\n')}\npy_engine/engines/custom lacks the rule, or tools/lab_twin/forms.ts a trial in which it counts`,
  );
});
