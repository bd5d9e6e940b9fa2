import type { createSealedFile } from '../seal';

function tokenIn(text = ''): string | undefined {
  try {
    const { token } = JSON.parse(text);
    return typeof token === 'string' ? token : undefined;
  } catch {
    return undefined;
  }
}

/** The session token for runs without a window: in memory, and where the system can encrypt also in a file. */
export function createCredential(file: ReturnType<typeof createSealedFile>) {
  // A promise, so that a slow look into the file cannot bring a token back that was forgotten meanwhile.
  let held: Promise<string | undefined> | undefined;
  return {
    /** Answers "first" if this process has had no token before, not even from the file; nothing if it cannot be one. */
    async take(token: unknown): Promise<'first' | 'next' | undefined> {
      if (typeof token !== 'string' || token.length < 20) return undefined;
      const before = held;
      held = Promise.resolve(token);
      void file.write(JSON.stringify({ token }));
      return (await before) ? 'next' : 'first';
    },

    async give(): Promise<string | undefined> {
      const asked = (held ??= file.read().then(tokenIn));
      const token = await asked;
      // The system's key store may still be locked when the computer has just started.
      if (!token && held === asked) held = undefined;
      return token;
    },

    /** The user has signed out. */
    async forget(): Promise<void> {
      held = Promise.resolve(undefined);
      await file.remove();
    },
  };
}
