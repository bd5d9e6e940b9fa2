import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Lend } from './helpers';
import type { Progress } from './messages';
import { optimise } from './optimisation';
import { BrokenPython, type PythonThread } from './thread';

const COMBINATIONS = 12;
const BARS = 25_000;

type Step = (number: number, python: string) => unknown;

/**
 * An optimisation by a first Python and two helpers. `step` is what happens at a combination: an error ends it. Each
 * combination takes a turn, so all have their share. The first Python waits until the others have come.
 */
function start(step: Step = () => {}, lent = 2) {
  const told: Progress[] = [];
  const worked: Record<string, number[]> = {};
  let arrived = 0;
  const python = (name: string): PythonThread => {
    let stopped = false;
    return {
      version: '',
      memory: 0,
      stop: () => {
        stopped = true;
      },
      end() {},
      async ask(order, { take, progress } = {}) {
        assert.ok('run' in order);
        if (!order.takes) return JSON.parse(order.request);
        stopped = false;
        const size = JSON.stringify({ total_combos: COMBINATIONS, bars: BARS });
        await step(-1, name);
        for (let result: string | undefined; ; ) {
          const number = take!(size, result);
          if (number === undefined) return;
          const report = (bars: number) =>
            progress!([number * BARS + bars, COMBINATIONS * BARS, `combo ${number + 1}`]);
          worked[name] = [...(worked[name] ?? []), number];
          report(1);
          do await new Promise(setImmediate);
          while (name === 'first' && arrived < lent);
          await step(number, name);
          if (stopped) return;
          report(BARS);
          result = `result ${number}`;
        }
      },
    };
  };
  const lend: Lend = async (work) => {
    while (arrived < lent) work(python(`helper ${++arrived}`)).catch(() => {});
  };
  const run = optimise(python('first'), lend, { engine: 'custom' }, { bytes: new Blob(), isText: true }, (...one) =>
    told.push(one),
  );
  return { run, told, worked, result: run.result as Promise<any> };
}

const crash = () => {
  throw new BrokenPython('out of order');
};
const numbers = (found: string[]) => found.map((one) => Number(one.split(' ')[1])).sort((a, b) => a - b);
const ALL = Array.from({ length: COMBINATIONS }, (_, n) => n);

test('all Pythons share the combinations, and tell what one would tell', async () => {
  const { result, told, worked } = start();
  const { found, engine, breakdown } = await result;
  assert.deepEqual([numbers(found), engine, breakdown], [ALL, 'custom', '']);
  assert.deepEqual(Object.keys(worked), ['first', 'helper 1', 'helper 2']);
  const [done, labels] = [told.map(([bars]) => bars), told.map(([, , label]) => Number(label.slice(6)))];
  assert.deepEqual(
    done,
    [...done].sort((a, b) => a - b),
  );
  assert.deepEqual(
    labels,
    [...labels].sort((a, b) => a - b),
  );
  assert.ok(told.every(([, total]) => total === COMBINATIONS * BARS));
});

test('what breaks down with its Python is tried again once; then the run ends with what it has', async () => {
  let crashes = 0;
  const once = await start((number) => number === 5 && !crashes++ && crash()).result;
  assert.deepEqual([numbers(once.found), once.breakdown], [ALL, '']);

  const twice = await start((number) => number === 5 && crash()).result;
  assert.match(twice.breakdown, /^Python broke down twice at combination 6 — /);
  assert.ok(twice.found.length >= 3 && !numbers(twice.found).includes(5));

  const unreadable = await start((number, python) => number < 0 && python !== 'first' && crash()).result;
  assert.deepEqual(numbers(unreadable.found), ALL, 'the first one does it alone');
  await assert.rejects(start((number) => number < 0 && crash()).result, /^Error: out of order$/);
});

test('of several mistakes the one is told that one Python would have met', async () => {
  const mistake = (number: number) => {
    if (number >= 4) throw new Error(`mistake in ${number}`);
  };
  await assert.rejects(start(mistake).result, /^Error: mistake in 4$/);
});

test('a stopped run keeps every finished combination', async () => {
  const one = start((number) => number === 6 && one.run.stop());
  const { found } = await one.result;
  assert.ok(found.length >= 3 && found.length <= 8, `${found.length} finished`);
  assert.ok(!numbers(found).includes(6));
});
