import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { startService } from './service';

const service = await startService();
after(() => service.close());
const get = (path: string, options?: RequestInit) => fetch(service.url + path, options);

test('news events lie ahead, in the form that the page reads, for the asked currency', async () => {
  const today = new Date().toISOString().slice(0, 10).replaceAll('-', '.');
  const { events } = (await (await get('/news-calendar?currency=USD')).json()) as { events: Record<string, string>[] };
  assert.ok(events.length >= 30);
  for (const { date, time, dateTime, currency } of events) {
    assert.match(dateTime!, /^\d{4}\.\d\d\.\d\d \d\d:\d\d$/);
    assert.equal(dateTime, `${date} ${time}`);
    assert.equal(currency, 'USD');
    assert.ok(date! >= today);
  }
});

test('any origin may read every reply, errors too', async () => {
  for (const [path, method, status] of [
    ['/app/flags', 'GET', 200],
    ['/nowhere', 'GET', 404],
    ['/app/flags', 'OPTIONS', 204],
  ] as const) {
    const reply = await get(path, { method });
    assert.equal(reply.status, status);
    assert.equal(reply.headers.get('access-control-allow-origin'), '*');
    assert.equal(reply.headers.get('access-control-allow-headers'), 'content-type');
  }
});

test('a test can spoil the next call of a path and see what was asked', async () => {
  service.next('/app/flags', { status: 503, body: '<h1>Busy</h1>' });
  service.next('/app/flags', 'hang up');
  service.next('/app/flags', 'silence');
  const special = { path: '/app/flags', special: { status: 500 } };
  await get('/dev/next', { method: 'POST', body: JSON.stringify(special) });
  const asked = service.requests.length;
  const first = await get('/app/flags?x=1', { method: 'POST', body: '{"a":1}' });
  assert.equal(first.status, 503);
  assert.equal(await first.text(), '<h1>Busy</h1>');
  await assert.rejects(get('/app/flags'));
  const patience = new AbortController();
  const unanswered = get('/app/flags', { signal: patience.signal });
  while (service.requests.length < asked + 3) await pause(5);
  assert.deepEqual([(await get('/app/flags')).status, (await get('/app/flags')).status], [500, 200]);
  patience.abort();
  await assert.rejects(unanswered, { name: 'AbortError' });
  const { method, path, query, body } = service.requests[asked]!;
  assert.deepEqual([method, path, query.get('x'), body], ['POST', '/app/flags', '1', { a: 1 }]);
});

test('Virar Intelligence has a view that can be changed, and a list of the reported trades', async () => {
  const post = async (path: string, body: object) =>
    (await get(path, { method: 'POST', body: JSON.stringify(body) })).json() as Promise<any>;
  const ask = () => post('/brain-get-payload', { runtime_key: 'C-1', symbol: 'XAUUSD' });
  assert.equal((await post('/brain-get-payload', { symbol: 'XAUUSD' })).success, false);
  assert.deepEqual([(await ask()).success, (await ask()).payload.block_entries], [true, false]);
  await post('/dev/virar', { block_entries: true, block_reason: 'CPI' });
  assert.equal((await ask()).payload.block_reason, 'CPI');
  await post('/dev/virar', {});
  assert.equal((await ask()).payload.block_entries, false);
  const report = { runtime_key: 'C-1', ticket: '7' };
  await post('/brain-record-outcome', report);
  assert.deepEqual(await (await get('/dev/virar')).json(), [report]);
});
