import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { LiveChart } from '../../tools/terminal/terminal';
import { createWorld } from './testing/world';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const DAY = 24 * 60 * MINUTE;
/** More of them take minutes. */
const WORLDS = Number(process.env.WORLDS ?? 5);

/** The same at each run: whole numbers below a limit. */
function chance(seed: number) {
  let state = (seed * 1_103_515_245) % 2_147_483_647;
  return (limit: number): number => {
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * limit);
  };
}

const ENGINES = [
  { name: 'Robot', uid: 'build-0001', magic: '4711', symbol: 'XAUUSD' },
  { name: 'Other', uid: 'build-0002', magic: '4712', symbol: 'EURUSD' },
];
const COPY = { ...ENGINES[0]!, magic: '4799', symbol: 'GBPUSD' };
type Engine = (typeof ENGINES)[number];

async function play(seed: number): Promise<void> {
  const below = chance(seed);
  const pick = <T>(list: readonly T[]): T => list[below(list.length)]!;
  const world = createWorld();
  const { terminal, clock } = world;
  const story = [`world ${seed}`];
  /** What the trader has entered last, by magic number. */
  const risks = new Map<string, string>();
  const input = ({ expert }: LiveChart, name: string) => expert?.inputs.find(([own]) => own === name)?.[1];
  const chartOf = ({ magic }: Engine) => terminal.charts().find((chart) => input(chart, 'InpMagicNumber') === magic);

  function attach({ name, uid, magic, symbol }: Engine): void {
    risks.set(magic, `${1 + below(900)}`);
    const inputs = { InpRisk: risks.get(magic)!, InpBuildUID: uid, InpMagicNumber: magic };
    world.attach(name, Object.entries(inputs), { symbol }).hasPosition = below(2) > 0;
  }
  function detach(engine: Engine): string {
    const chart = chartOf(engine);
    if (!chart) return '';
    const { name } = chart.expert!;
    terminal.closeChart(chart);
    return name;
  }
  const write = (name: string, uid: string) =>
    world.write(`Files/QV-Roruduzev/${name}.manifest.json`, JSON.stringify({ build_uid: uid }));

  /** The updater looks every two seconds, engines trade at each tick. */
  async function goOn(time: number): Promise<void> {
    for (let left = time; left >= 0; left -= MINUTE) {
      clock.now += Math.min(left, MINUTE);
      await (left >= MINUTE ? world.updater.tick() : world.updater.watchOrders());
      terminal.tick();
      for (const engine of [...ENGINES, COPY]) {
        const chart = chartOf(engine);
        if (!chart) continue;
        const { magic, uid, symbol } = engine;
        const found = [chart.symbol, input(chart, 'InpBuildUID'), input(chart, 'InpRisk')];
        assert.deepEqual(found, [symbol, uid, risks.get(magic)], story.join('\n'));
      }
    }
  }
  const slow = pick([1, 15, 30]) * SECOND;
  async function logIn(): Promise<void> {
    terminal.logIn();
    await goOn(slow);
    terminal.restartEngines();
  }
  async function restart(): Promise<void> {
    terminal.close();
    clock.now += 20 * SECOND;
    terminal.start({ logsIn: false });
    clock.now += 2 * SECOND;
    await logIn();
  }

  const actions: Record<string, (engine: Engine) => unknown> = {
    'changes an input'(engine) {
      const chart = chartOf(engine);
      if (!chart) return;
      risks.set(engine.magic, `${1 + below(900)}`);
      terminal.changeInput(chart, 'InpRisk', risks.get(engine.magic)!);
    },
    'looks at another timeframe'(engine) {
      const chart = chartOf(engine);
      if (chart) terminal.switchTo(chart, chart.timeframe === 'M5' ? 'H1' : 'M5');
    },
    'opens or closes a position'(engine) {
      const chart = chartOf(engine);
      if (chart) chart.hasPosition = !chart.hasPosition;
    },
    'attaches the engine anew'(engine) {
      const name = detach(engine);
      if (name) attach({ ...engine, name });
    },
    'attaches a second one, or takes it off'() {
      const first = chartOf(ENGINES[0]!);
      if (!detach(COPY) && first) attach({ ...COPY, name: first.expert!.name });
    },
    'has another program write manifests'(engine) {
      write(engine.name, pick(ENGINES).uid);
      write(`${engine.name}_r190`, pick(ENGINES).uid);
    },
    'ends the application and starts it'() {
      if (below(2)) world.updater.withdrawOrders();
      world.restartApplication();
    },
    'loses the connection': logIn,
    'restarts the terminal': restart,
    waits: () => goOn(below(10) * MINUTE),
  };

  for (const engine of ENGINES) attach(engine);
  await restart();
  await world.signIn();
  await world.updater.handlers.settings({ window: pick(['flat', 'weekend']) });
  clock.now += DAY;
  world.publish('1.90');
  for (const { uid } of ENGINES) await world.updater.handlers.check(uid);
  for (let n = 0; n < 50; n++) {
    const [action, engine] = [pick(Object.keys(actions)), pick(ENGINES)];
    story.push(`${new Date(clock.now).toISOString()} ${engine.name}: the trader ${action}`);
    await actions[action]!(engine);
    await goOn(below(30) * SECOND);
  }

  detach(COPY);
  for (const { name, uid } of ENGINES) for (const copy of [name, `${name}_r190`]) write(copy, uid);
  for (let restarts = 0; restarts < 3; restarts++) {
    for (const { uid } of ENGINES) await world.updater.handlers.check(uid);
    await restart();
    for (const chart of terminal.charts()) chart.hasPosition = false;
    await goOn(10 * MINUTE);
  }
  for (const engine of ENGINES) assert.match(chartOf(engine)!.expert!.name, /_r190/, story.join('\n'));
}

test('whatever the trader does meanwhile, each chart gets its own newer engine with the inputs that he entered last', async () => {
  for (let seed = 1; seed <= WORLDS; seed++) await play(seed);
});
