import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { createSessionStore } from './account/session_store';
import { type Cipher, createSealedFile } from './seal';
import { failing, first } from './testing/refusals';

const home = mkdtempSync(join(tmpdir(), 'seal-'));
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
  const open = () => createSessionStore(createSealedFile(file, cipher));
  const store = open();
  assert.equal(await store.load(), null);
  assert.equal(await store.save(session), true);
  assert.ok(!readFileSync(file, 'latin1').includes(session.token));
  assert.deepEqual(await open().load(), session);
  void store.save(session);
  await store.clear();
  assert.ok(!existsSync(file));
  writeFileSync(file, 'damaged');
  assert.equal(await store.load(), null);
});

test('a system that cannot encrypt keeps nothing, an earlier secret neither', async () => {
  const file = join(home, 'refused.bin');
  const sealed = createSealedFile(file, cipher);
  const refusals = [{ available: false }, ...(process.platform === 'linux' ? [{ backend: 'basic_text' }] : [])];
  for (const refusal of refusals) {
    assert.equal(await sealed.write('first'), true);
    const before = { ...system };
    Object.assign(system, refusal);
    assert.equal(await sealed.write('second'), false);
    assert.ok(!existsSync(file));
    Object.assign(system, before);
  }
});

test('an earlier sign-in goes when the new one stands or cannot be kept, so no other account comes back', async () => {
  const store = createSessionStore(createSealedFile(join(home, 'again.bin'), cipher));
  const next = { ...session, customerId: 'C-2' };
  await store.save(session);
  const release = failing('renameSync', first(3), 'EBUSY');
  assert.equal(await store.save(next), true);
  release();
  assert.deepEqual(await store.load(), next);

  const makeRoom = failing('writeFileSync', () => true);
  assert.equal(await store.save(session), false);
  makeRoom();
  assert.equal(await store.load(), null);

  await store.save(session);
  const letGo = (['renameSync', 'unlinkSync'] as const).map((operation) => failing(operation, () => true, 'EBUSY'));
  assert.equal(await store.save(next), false);
  for (const release of letGo.reverse()) release();
  assert.equal(await store.load(), null, 'a file that nobody can remove is emptied');
});
