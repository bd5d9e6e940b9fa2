import assert from 'node:assert/strict';
import { test } from 'node:test';
import { quiet, runTrial } from '../testing';
import { virarModule } from './testing';
import { answering, journal, requests, sourceOnService, view } from './testing/service';

const source = sourceOnService({}, virarModule({ customerId: 'Zoë "1" \\' }));
const run = (reply: unknown, inputs: Record<string, string | number | boolean> = {}, bars = 1) =>
  runTrial(source, { bars: quiet(bars), inputs, settings: answering(reply) });

test('the service is asked on the first tick and then once in an interval, also after a change of the timeframe', async () => {
  const events = await run(view(), { Brain_SynthesisInterval: 240, Changes: 'timeframe 05:05' }, 3);
  const asked = requests(events, '/brain-get-payload');
  assert.deepEqual(
    asked.map(({ time }) => time),
    ['05:00', '05:05', '05:10'],
  );
  for (const { body } of asked) assert.deepEqual(body, { runtime_key: 'Zoë "1" \\', symbol: 'XAUUSD' });
  assert.equal(
    events.find(({ event }) => event === 'web')!.url,
    'https://build.qv-roruduzev.example/brain-get-payload',
  );
});

test('a warm-up that is over is not announced again when an input changes', async () => {
  const events = await run(view(), { Brain_WarmupMinutes: 1, Changes: 'magic 05:05' }, 3);
  assert.deepEqual(
    journal(events, /Warmup/).map((line) => line.slice(12)),
    ['Started. Warmup: 1 min.', 'Warmup complete. Full synthesis active.', 'Started. Warmup: 0 min.'],
  );
});

test('a server clock that is put back holds up no request', async () => {
  const ticks = ['05:58', '05:59', '05:00', '05:01'].map((time) => `2024.05.06 ${time},2000,2000.2`);
  const events = await runTrial(source, {
    bars: [],
    ticks: ['time,bid,ask', ...ticks].join('\n'),
    settings: answering(view()),
  });
  assert.equal(requests(events, '/brain-get-payload').length, 4);
});

const START = ['VIEW NEUTRAL 50% 1.00 1.00 1.00 NEUTRAL 50 fit 0', 'SAYS 0 [] []', 'SCORES 50 50 50 50 50 50 50'];
const scores = {
  regime: 80,
  macro: -5,
  event: 0,
  cot: 61,
  sentiment: 62,
  session: 63,
  performance: 64,
  divergence: 65,
};
const full = {
  scores,
  market_bias: 'BULLISH',
  confidence: 72.4,
  strategy_fit_score: 58,
  lot_multiplier: 3.2,
  sl_multiplier: 0.2,
  tp_multiplier: 2.4,
  block_entries: true,
  block_reason: 'CPI at 13:30 – 100%s "hot" {regime}\n\\ "session_quality": 7',
  event_warning: false,
  regime: 'TRENDING',
  session_quality: 71,
  prediction_id: 'p-1',
};
const FULL = [
  'VIEW BULLISH 72% 2.00 0.50 2.00 TRENDING 71 fit 58',
  'SAYS 1 [CPI at 13:30 – 100%s "hot" {regime} \\ "session_quality": 7] [p-1]',
  'SCORES 80 50 50 61 62 63 65',
];
const turned = (record: object) => Object.fromEntries(Object.entries(record).reverse());
const flag = (blanks: number) => `{"success":true,"payload":{"block_entries":${' '.repeat(blanks)}true}}`;
const [EMPTY, ...REST] = ['VIEW  0% 1.00 1.00 1.00  0 fit 0', START[2]!];

const replies: [string, unknown, string[]][] = [
  ['a full view, its factors within their limits', { success: true, payload: full }, FULL],
  ['its members in another order', { payload: turned(full), success: true }, FULL],
  ['laid out, in ASCII', JSON.stringify({ success: true, payload: full }, null, 2).replace('–', '\\u2013'), FULL],
  ['without its members', { success: true, payload: {} }, [EMPTY, 'SAYS 0 [] []', ...REST]],
  [
    'with null and 0',
    { success: true, payload: { block_reason: null, lot_multiplier: 0, prediction_id: null, regime: 'X' } },
    [EMPTY.replace('  0 fit', ' X 0 fit'), 'SAYS 0 [] []', ...REST],
  ],
  ['a flag 29 characters after its key', flag(14), [EMPTY, 'SAYS 1 [] []', ...REST]],
  ['a flag 30 characters after its key', flag(15), [EMPTY, 'SAYS 0 [] []', ...REST]],
  ['a refusal', { success: false, error: 'true', payload: full }, START],
  ['no view', { success: true, ready: true }, START],
  ['an answer that breaks off', JSON.stringify({ success: true, payload: full }).slice(0, -2), START],
  ['a page of a hotel', '<html>success: true, "payload"</html>', START],
  ['nothing', '', START],
];
test('what the module reads from a reply', async () => {
  for (const [name, reply, expected] of replies)
    assert.deepEqual(journal(await run(reply), /^(VIEW|SAYS|SCORES) /), expected, name);
});

test('without an answer the last view stays in force, and the journal says so at once', async () => {
  const inputs = { SilentFrom: '05:05-05:10', FailsFrom: '05:10-05:15' };
  const events = await run(view({ lot_multiplier: 0.8 }), inputs, 3);
  assert.deepEqual(journal(events, /WebRequest failed|HTTP|^VIEW/), [
    'BRAIN v4.0: WebRequest failed, error 0',
    ...Array(4).fill('BRAIN v4.0: HTTP 500'),
    'VIEW NEUTRAL 60% 0.80 1.00 1.00 RANGING 60 fit 0',
  ]);
});

test('nothing is sent from the strategy tester, nor without a customer id', async () => {
  const tester = await runTrial(source, { bars: quiet(1) });
  assert.deepEqual(requests(tester, ''), []);
  const unsigned = sourceOnService({}, virarModule({ customerId: '' }));
  const inputs = { Entries: 'BUY 05:00', Exits: '05:05', Changes: 'timeframe 05:05' };
  const events = await runTrial(unsigned, { bars: quiet(3), inputs, settings: answering(view()) });
  assert.deepEqual(requests(events, ''), []);
  assert.equal(journal(events, 'No customer id').length, 1);
  assert.equal(events.filter(({ event }) => event === 'deal').length, 2);
});
