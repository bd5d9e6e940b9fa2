import type { Session } from '../../bridge/records';
import type { createSealedFile } from '../seal';

const isSession = (value: any): value is Session =>
  typeof value?.customerId === 'string' && typeof value.token === 'string';

function parseSession(text = ''): Session | null {
  try {
    const session = JSON.parse(text);
    return isSession(session) ? session : null;
  } catch {
    return null;
  }
}

/** Keeps the signed-in session from one start to the next. */
export const createSessionStore = (file: ReturnType<typeof createSealedFile>) => ({
  load: async () => parseSession(await file.read()),
  save: ({ customerId, token }: Session) => file.write(JSON.stringify({ customerId, token })),
  clear: () => file.remove(),
});
