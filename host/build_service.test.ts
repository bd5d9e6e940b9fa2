import assert from 'node:assert/strict';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { postJson } from './build_service';

const answers: Record<string, (response: ServerResponse, request: IncomingMessage) => unknown> = {
  async '/echo'(response, request) {
    let text = '';
    for await (const part of request.setEncoding('utf8')) text += part;
    const { 'content-type': type, 'content-length': length } = request.headers;
    response.end(JSON.stringify({ method: request.method, type, length, text }));
  },
  '/refused': (response) => response.writeHead(403).end('{"error":"revoked"}'),
  '/page': (response) => response.writeHead(502).end('<h1>Bad gateway</h1>'),
  '/large': (response) => response.end(JSON.stringify('x'.repeat(64 * 1024 * 1024))),
  async '/slow'(response) {
    // Longer than the time-out in all, and never silent for as long.
    for (const part of ['{"a', '":', '1', '}']) {
      response.write(part);
      await pause(1300);
    }
    response.end();
  },
  '/stuck': (response) => response.write('{"a":'),
  '/silent': () => {},
  '/cut': (response) => response.write('{"a":1}', () => response.destroy()),
};
const server = createServer((request, response) => void answers[request.url!]!(response, request)).listen(
  0,
  '127.0.0.1',
);
await new Promise((listening) => server.once('listening', listening));
const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
after(() => {
  server.close();
  server.closeAllConnections();
});

test('a call of the build service always answers, and waits as long as something arrives', async () => {
  const text = '{"name":"Zoë"}';
  const sent = { method: 'POST', type: 'application/json', length: '15', text };
  const cases: [string, object, number?][] = [
    [`${base}/echo`, { status: 200, json: sent }],
    [`${base}/refused`, { status: 403, json: { error: 'revoked' } }],
    [`${base}/page`, { status: 502, json: undefined }],
    [`${base}/slow`, { status: 200, json: { a: 1 } }, 5000],
    [`${base}/stuck`, { status: 0 }, 1000],
    [`${base}/silent`, { status: 0 }, 1000],
    [`${base}/cut`, { status: 0 }],
    ['http://192.0.2.1/', { status: 0 }],
    ['not an address', { status: 0 }],
  ];
  await Promise.all(
    cases.map(async ([address, expected, timeout]) =>
      assert.deepEqual(await postJson(address, { name: 'Zoë' }, timeout), expected, address),
    ),
  );
  assert.deepEqual(await postJson(`${base}/large`, {}, 180_000), { status: 200, json: undefined });
});
