import assert from 'node:assert/strict';
import { beforeEach, mock, test } from 'node:test';
import { lend } from './helpers';
import type { PythonThread } from './thread';

const MEGABYTE = 2 ** 20;
const first = { memory: 72 * MEGABYTE } as PythonThread;

class Thread {
  port!: MessagePort;
  ended = false;
  constructor() {
    threads.push(this);
  }
  postMessage(_order: unknown, [port]: MessagePort[]) {
    this.port = port!;
  }
  terminate() {
    this.ended = true;
  }
}
let threads: Thread[];

const turn = () => new Promise(setImmediate);
/** Until nothing moves any more but for what waits longer. */
async function settle(): Promise<void> {
  for (let turns = 0; turns < 20; turns++) {
    mock.timers.tick(1);
    await turn();
  }
}

function onComputer(cores: number, freeMemory: number): void {
  const element = { textContent: '{}' };
  Object.defineProperties(globalThis, {
    Worker: { value: Thread, configurable: true },
    document: { value: { baseURI: 'file:///page.html', getElementById: () => element }, configurable: true },
    navigator: { value: { hardwareConcurrency: cores }, configurable: true },
    window: { value: { qvComputer: { freeMemory: async () => freeMemory } }, configurable: true },
  });
}

beforeEach(() => {
  threads = [];
  mock.timers.reset();
  mock.timers.enable({ apis: ['setTimeout'] });
});

test('as many Pythons help as cores, memory and work allow', async () => {
  for (const [cores, free, atMost, expected] of [
    [8, 8000, 20, 6],
    [8, 8000, 3, 3],
    [8, 800, 20, 2],
    [8, 100, 20, 0],
    [2, 8000, 20, 0],
    [1, 8000, 20, 0],
  ] as const) {
    threads = [];
    onComputer(cores, free * MEGABYTE);
    void lend(async () => {}, first, atMost);
    await settle();
    assert.equal(threads.length, expected, `${cores} cores, ${free} MB, ${atMost} combinations`);
    for (const { port } of threads) port.postMessage({ fault: 'none can start', broken: true });
    await settle();
    assert.ok(threads.every(({ ended }) => ended));
  }
});

test('those that start for a stopped run serve the next one, and end when none comes', async () => {
  onComputer(4, 8000 * MEGABYTE);
  const served: string[] = [];
  const work = (name: string) => async () => void served.push(name);
  void lend(work('stopped'), first, 9);
  await settle();
  void lend(work('next'), first, 9);
  await settle();
  assert.equal(threads.length, 2);
  for (const { port } of threads) port.postMessage({ value: '1.0' });
  await settle();
  assert.deepEqual(served, ['next', 'next']);
  void lend(work('third'), first, 9);
  await settle();
  assert.deepEqual(served.slice(2), ['third', 'third']);
  assert.deepEqual([threads.length, threads.some(({ ended }) => ended)], [2, false]);
  mock.timers.tick(60_000);
  assert.ok(threads.every(({ ended }) => ended));
});
