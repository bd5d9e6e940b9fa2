import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, beforeEach, mock, test } from 'node:test';
import { QV_TOUR_MAX_BYTES, qvGet } from './get';
import { createTourCache } from './tour_cache';

/** What the site has; a function answers by itself. A path that is missing answers 404. */
let site: Record<string, string | Buffer | ((response: ServerResponse) => void)> = {};
let asked: string[] = [];
const server = createServer(({ url = '' }, response) => {
  asked.push(url);
  const page = site[url];
  if (typeof page === 'function') page(response);
  else response.writeHead(page === undefined ? 404 : 200).end(page);
}).listen(0, '127.0.0.1');
await new Promise((listening) => server.once('listening', listening));
const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
const home = mkdtempSync(join(tmpdir(), 'tour-cache-'));
after(() => {
  server.close();
  server.closeAllConnections();
  rmSync(home, { recursive: true });
});
beforeEach(() => {
  site = {};
  asked = [];
});

const newCache = () => {
  const folder = join(mkdtempSync(join(home, 'user-')), 'tours');
  return { folder, cache: () => createTourCache({ base: `${base}/tours/`, folder }) };
};
const publish = (id: string, video: string, entry: object = { v: video }) => {
  const known = site['/tours/manifest.json'] ? JSON.parse(String(site['/tours/manifest.json'])).tours : {};
  site['/tours/manifest.json'] = JSON.stringify({ schema: 1, tours: { ...known, [id]: entry } });
  site[`/tours/${id}.mp4`] = video;
};
const outcome = async (reply: Promise<object>) => {
  const { path: _path, ...rest } = (await reply) as { path?: string };
  return rest;
};
const OFFLINE = { ok: false, error: 'No connection, and this walkthrough is not downloaded yet.' };

test('a video is fetched once, then played from disk, also offline, and replaced when a new version is out', async () => {
  const { cache, folder } = newCache();
  publish('quicktour', 'first');
  const running = cache();
  assert.deepEqual(await outcome(running.ensure('Quick Tour!')), { ok: true, cached: false, updated: false });
  assert.deepEqual(await running.ensure('quicktour'), {
    ok: true,
    path: join(folder, 'quicktour.mp4'),
    cached: true,
  });
  assert.deepEqual(asked, ['/tours/manifest.json', '/tours/quicktour.mp4']);

  publish('quicktour', 'second');
  assert.deepEqual(await outcome(cache().status('quicktour')), { cached: true, stale: true, bytes: 5 });
  assert.deepEqual(await outcome(cache().ensure('quicktour')), { ok: true, cached: false, updated: true });
  assert.equal(readFileSync(join(folder, 'quicktour.mp4'), 'utf8'), 'second');

  site = {};
  assert.deepEqual(await outcome(cache().ensure('quicktour')), { ok: true, cached: true, unverified: true });
  assert.deepEqual(await outcome(cache().status('quicktour')), { cached: true, stale: false, bytes: 6 });
  assert.deepEqual(await cache().ensure('other'), OFFLINE);
  assert.deepEqual(await cache().ensure('?!'), { ok: false, error: 'bad tour id' });
  publish('constructor-x', '');
  assert.deepEqual(await cache().ensure('constructor'), OFFLINE);
});

test('a bad download is refused and never replaces a good copy', async () => {
  const digest = createHash('sha256').update('good').digest('hex');
  const cases: [object, string, string][] = [
    [{ v: 2, bytes: 4 }, 'longer', 'size mismatch'],
    [{ v: 2, bytes: 0 }, '', 'size mismatch'],
    [{ v: 2, sha256: digest }, 'evil', 'checksum mismatch'],
    [{ v: 2, file: 'missing.mp4' }, '', 'HTTP 404'],
  ];
  for (const [entry, video, error] of cases) {
    const { cache, folder } = newCache();
    publish('tour', video, entry);
    assert.deepEqual(await cache().ensure('tour'), { ok: false, error });
    publish('tour', 'good', { v: 1, bytes: 4, sha256: digest });
    await cache().ensure('tour');
    publish('tour', video, entry);
    assert.deepEqual(await outcome(cache().ensure('tour')), { ok: true, cached: true, unverified: true });
    assert.equal(readFileSync(join(folder, 'tour.mp4'), 'utf8'), 'good');
    assert.deepEqual(readdirSync(folder).sort(), ['tour.meta.json', 'tour.mp4']);
  }
});

test('a video without a sidecar is never current, even when the manifest names no version', async () => {
  const { cache, folder } = newCache();
  publish('tour', 'new', {});
  await cache().ensure('tour');
  assert.deepEqual(await outcome(cache().ensure('tour')), { ok: true, cached: true });
  for (const damage of ['', '{', 'null']) {
    writeFileSync(join(folder, 'tour.meta.json'), damage);
    assert.deepEqual(await outcome(cache().ensure('tour')), { ok: true, cached: false, updated: true });
  }
});

test('the manifest is asked for every six hours, and kept while the site is away', async () => {
  let now = Date.now();
  const clock = mock.method(Date, 'now', () => now);
  const cache = newCache().cache();
  publish('tour', 'video');
  const manifests = () => asked.filter((path) => path.includes('manifest')).length;
  const after = async (hours: number) => {
    now += hours * 3_600_000;
    const reply = await outcome(cache.ensure('tour'));
    return [manifests(), reply];
  };
  await cache.ensure('tour');
  const current = { ok: true, cached: true };
  assert.deepEqual(await after(5), [1, current]);
  site['/tours/manifest.json'] = '[]';
  assert.deepEqual(await after(2), [2, current]);
  assert.deepEqual(await after(0), [3, current]);
  clock.mock.restore();
});

test('addresses: redirects, limits and schemes', async () => {
  const to = (location: string) => (response: ServerResponse) => response.writeHead(302, { location }).end('moved');
  site = {
    '/5': to('/4'),
    '/4': to(`${base}/3`),
    '/3': to('2'),
    '/2': to('/1'),
    '/1': to('/end'),
    '/end': 'arrived',
    '/away': to('ftp://127.0.0.1/'),
    '/nowhere': (response) => response.writeHead(302).end(),
    '/large': (response) => void response.writeHead(200).write(Buffer.alloc(QV_TOUR_MAX_BYTES + 1)),
    '/stuck': (response) => void response.writeHead(200).write('some'),
    '/silent': () => {},
    '/cut': (response) => void response.writeHead(200).write('some', () => response.destroy()),
  };
  assert.equal((await qvGet(`${base}/4`)).toString(), 'arrived');
  for (const [address, message] of [
    [`${base}/5`, /^too many redirects$/],
    [`${base}/away`, /redirected/],
    [`${base}/nowhere`, /^HTTP 302$/],
    [`${base}/large`, /^too large$/],
    [`${base}/stuck`, /^timed out$/],
    [`${base}/silent`, /^timed out$/],
    [`${base}/cut`, /aborted|socket/],
    ['http://192.0.2.1/', /not an HTTPS address/],
  ] as const) {
    // Only silence is cut short: on a busy computer an answer may take a while.
    const timeout = message.test('timed out') ? 400 : undefined;
    await assert.rejects(qvGet(address, timeout), { message }, address);
  }
});
