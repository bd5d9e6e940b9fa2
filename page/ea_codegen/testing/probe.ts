import assert from 'node:assert/strict';
import { runExpert, type Trial } from '../../../tools/mql5_check';

/**
 * Runs `body` where the Expert Advisor would look for entries and exits, at the first tick of each bar, and returns
 * what it printed there.
 */
export async function probed(source: string, body: string, { bars, settings, ...trial }: Trial): Promise<string[]> {
  const probe = source.replace(
    / {4}if\(!UpdateIndicators\(\)\) return;\n[^}]*/,
    (refresh) => `${refresh.split('\n')[0]}\n    Probe();\n`,
  );
  assert.notEqual(probe, source);
  const events = await runExpert(`${probe}\nvoid Probe()\n{\n${body}\n}\n`, {
    ...trial,
    settings: { symbol: 'XAUUSD', ...settings },
    // A bar is complete at the first tick of the next one
    bars: typeof bars === 'string' ? bars : [...bars, bars.at(-1)!],
  });
  assert.deepEqual(
    events.filter(({ event }) => event === 'fault'),
    [],
  );
  const start = events.findIndex(({ event }) => event === 'init');
  return events.slice(start + 1).flatMap(({ event, text }) => (event === 'print' ? [String(text)] : []));
}
