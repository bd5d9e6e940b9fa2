import assert from 'node:assert/strict';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { fetchWhole } from './fetch_whole';

const answers: Record<string, (response: ServerResponse) => unknown> = {
  async '/slow'(response) {
    for (const part of 'slow') {
      response.write(part);
      await pause(700);
    }
    response.end();
  },
  '/stuck': (response) => response.write('half'),
  '/silent': () => {},
};
const server = createServer((request, response) => void answers[request.url!]!(response)).listen(0, '127.0.0.1');
await new Promise((listening) => server.once('listening', listening));
const url = (path: string) => `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`;
after(() => {
  server.close();
  server.closeAllConnections();
});

test('an answer is waited for as long as something arrives, and no longer', async () => {
  assert.equal(await (await fetchWhole(url('/slow'), {}, 2000)).text(), 'slow');
  for (const path of ['/stuck', '/silent'])
    await assert.rejects(fetchWhole(url(path), {}, 500), { message: 'no answer within 0.5 s' }, path);
  await assert.rejects(fetchWhole(url('/silent'), { signal: AbortSignal.abort() }, 500), { name: 'AbortError' });
});
