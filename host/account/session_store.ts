import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { SafeStorage } from 'electron';
import type { Session } from '../../bridge/records';

export type Cipher = Pick<
  SafeStorage,
  'isAsyncEncryptionAvailable' | 'getSelectedStorageBackend' | 'encryptStringAsync' | 'decryptStringAsync'
>;

const isSession = (value: any): value is Session =>
  typeof value?.customerId === 'string' && typeof value.token === 'string';

/** Keeps the signed-in session in one file that only this user's system can read. */
export function createSessionStore(file: string, cipher: Cipher) {
  const remove = () => rmSync(file, { force: true });

  /** On Linux "basic_text" encrypts with a key that everybody knows. */
  const canEncrypt = async () =>
    (await cipher.isAsyncEncryptionAvailable()) &&
    !(process.platform === 'linux' && cipher.getSelectedStorageBackend() === 'basic_text');

  async function load(): Promise<Session | null> {
    try {
      const { result } = await cipher.decryptStringAsync(readFileSync(file));
      const session = JSON.parse(result);
      return isSession(session) ? session : null;
    } catch {
      return null;
    }
  }

  async function save({ customerId, token }: Session): Promise<boolean> {
    try {
      // Nothing of an earlier session may come back if this one cannot be kept.
      remove();
      if (!(await canEncrypt())) return false;
      const data = await cipher.encryptStringAsync(JSON.stringify({ customerId, token }));
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, data, { mode: 0o600 });
      return true;
    } catch {
      return false;
    }
  }

  // One after the other, so that signing out right after signing in leaves nothing behind.
  let last: Promise<unknown> = Promise.resolve();
  const inTurn = <T>(step: () => T | Promise<T>): Promise<T> => {
    const turn = last.then(step);
    last = turn.catch(() => {});
    return turn;
  };
  return {
    load: () => inTurn(load),
    save: (session: Session) => inTurn(() => save(session)),
    clear: () => inTurn(remove),
  };
}
