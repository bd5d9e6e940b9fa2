import { ipcMain, type WebContents } from 'electron';
import { type Bridge, channel, type Handlers, type ObjectName, type Payload, type Reply } from './operations';

/** Answers an object's operations. A failure reaches the page with exactly its own message. */
export function answer<Name extends ObjectName>(name: Name, handlers: Handlers<Name>): void {
  for (const [operation, run] of Object.entries<(...args: any[]) => unknown>(handlers))
    ipcMain.handle(channel(name, operation), async (_event, ...args): Promise<Reply> => {
      try {
        return { value: await run(...args) };
      } catch (error) {
        return { error: error instanceof Error ? error.message : String(error) };
      }
    });
}

/** Sends one message to the page's subscriber. */
export const send = <Name extends ObjectName, Op extends keyof Bridge[Name]>(
  page: WebContents,
  name: Name,
  operation: Op,
  payload: Payload<Name, Op>,
): void => page.send(channel(name, operation), payload);
