import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { unzip } from '../../../host/bundle_installer/unzip';
import { startService } from '../service';

const service = await startService();
after(() => service.close());

const OWNER = 'token-of-the-first-trader';
const OTHER = 'token-of-another-trader';

async function post(path: string, body: object, session_token = OWNER): Promise<any> {
  const reply = await fetch(service.url + path, {
    method: 'POST',
    body: JSON.stringify({ session_token, ...body }),
  });
  return { status: reply.status, ...((await reply.json()) as object) };
}

const filesOf = ({ bundle }: any): Record<string, string> =>
  Object.fromEntries(unzip(Buffer.from(bundle, 'base64')).map(({ name, data }) => [name, data.toString()]));

const engine = { mode: 'engine', engine: 'v5', setText: '; head\nInpRisk=1.50\n', filename: 'T1' };

test('an engine build can be built again, by its owner alone, at the release published since', async () => {
  const built = await post('/compile', engine);
  const { build_uid: uid, manifest } = built;
  const files = filesOf(built);
  assert.deepEqual(Object.keys(files), ['T1.ex5', 'T1.set', 'T1.manifest.json']);
  assert.match(files['T1.ex5']!, /cannot trade/);
  for (const line of ['InpRisk=1.50', `InpBuildUID=${uid}`, `InpMagicNumber=${manifest.magic}`])
    assert.ok(files['T1.set']!.split('\n').includes(line), line);

  const { release } = await post('/dev/publish', { engine: 'v5' });
  const info = await post('/qvx/builds/info', { uids: [uid, 'another'] });
  assert.equal(info.builds.length, 1);
  assert.ok(info.releases.find((row: any) => row.engine === 'v5').released > info.builds[0].created);

  const again = await post('/compile', { rebake_uid: uid, filename: 'T1_r185' });
  assert.deepEqual([again.build_uid, again.manifest.magic], [uid, manifest.magic]);
  assert.deepEqual([again.release.version, again.release_set], [release.version, release.set]);
  assert.match(filesOf(again)['T1_r185.ex5']!, new RegExp(`^release: ${release.version}$`, 'm'));

  assert.equal((await post('/compile', { rebake_uid: uid }, OTHER)).success, false);
  assert.deepEqual(await post('/qvx/builds/lookup', { uid }, OTHER), { status: 200, ok: true, found: false });
  assert.deepEqual((await post('/qvx/builds/info', { uids: [uid] }, OTHER)).builds, []);
  assert.equal((await post('/compile', engine, 'too short')).status, 401);
});

test('an optimised build keeps the magic number; a revoked or forgotten one is not built again', async () => {
  const parent = await post('/compile', engine);
  const child = await post('/compile', { ...engine, parent_uid: parent.build_uid });
  assert.notEqual(child.build_uid, parent.build_uid);
  assert.equal(child.manifest.magic, parent.manifest.magic);

  await post('/dev/forget-config', { uid: parent.build_uid });
  await post('/dev/revoke', { uid: child.build_uid });
  assert.equal((await post('/qvx/builds/config', { uid: parent.build_uid })).error, 'CONFIG_UNAVAILABLE');
  assert.equal((await post('/qvx/builds/lookup', { uid: child.build_uid })).revoked, true);
  for (const { build_uid } of [parent, child])
    assert.equal((await post('/compile', { rebake_uid: build_uid })).success, false);
});

test('a source of the trader is compiled, or refused with the lines at fault', async () => {
  const source = 'input double Lots = 0.10;\nvoid OnTick()\n{\n   int x = spread;\n}\n';
  const refused = await post('/compile', { mode: 'custom', source, filename: 'EA' });
  assert.equal(refused.success, false);
  assert.deepEqual(refused.errors, [
    { line: 4, message: "'spread' - undeclared identifier", location: 'int x = spread;' },
  ]);

  const built = await post('/compile', { mode: 'custom', source: source.replace('spread', '1'), filename: 'EA' });
  assert.match(filesOf(built)['EA.set']!, /^Lots=0.10$/m);
  assert.equal((await post('/compile', { rebake_uid: built.build_uid })).success, false);
});
