import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { type Cipher, createSessionStore } from './session_store';

const home = mkdtempSync(join(tmpdir(), 'session-'));
after(() => rmSync(home, { recursive: true }));

const system = { available: true, backend: 'gnome_libsecret' };
const cipher: Cipher = {
  isAsyncEncryptionAvailable: async () => system.available,
  getSelectedStorageBackend: () => system.backend as 'basic_text',
  encryptStringAsync: async (text) => Buffer.from(text).map((byte) => byte ^ 255) as Buffer,
  decryptStringAsync: async (data) => ({
    result: Buffer.from(data.map((byte) => byte ^ 255)).toString(),
    shouldReEncrypt: false,
  }),
};
const session = { customerId: 'C-1', token: 'a-token-of-twenty-characters' };

test('a session is kept encrypted, and signing out right after signing in leaves nothing behind', async () => {
  const file = join(home, 'kept/session.bin');
  const store = createSessionStore(file, cipher);
  assert.equal(await store.load(), null);
  assert.equal(await store.save(session), true);
  assert.ok(!readFileSync(file, 'latin1').includes(session.token));
  assert.deepEqual(await createSessionStore(file, cipher).load(), session);
  void store.save(session);
  await store.clear();
  assert.ok(!existsSync(file));
  writeFileSync(file, 'damaged');
  assert.equal(await store.load(), null);
});

test('a system that cannot encrypt keeps nothing, an earlier session neither', async () => {
  const file = join(home, 'refused.bin');
  const store = createSessionStore(file, cipher);
  const refusals = [{ available: false }, ...(process.platform === 'linux' ? [{ backend: 'basic_text' }] : [])];
  for (const refusal of refusals) {
    await store.save(session);
    const before = { ...system };
    Object.assign(system, refusal);
    assert.equal(await store.save({ ...session, customerId: 'C-2' }), false);
    assert.ok(!existsSync(file));
    Object.assign(system, before);
  }
});
