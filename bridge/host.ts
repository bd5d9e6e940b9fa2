import { ipcMain, type WebContents } from 'electron';
import { type Bridge, channel, type Handlers, type ObjectName, type Payload, type Reply } from './operations';

let isPage = (_address: string): boolean => false;

/** Tells which documents may ask. Another one in the page's window, or a frame in the page, would speak for it. */
export const answerOnly = (test: typeof isPage): void => {
  isPage = test;
};

/** Answers an object's operations. A failure reaches the page with exactly its own message. */
export function answer<Name extends ObjectName>(name: Name, handlers: Handlers<Name>): void {
  for (const [operation, run] of Object.entries<(...args: any[]) => unknown>(handlers))
    ipcMain.handle(channel(name, operation), async ({ senderFrame }, ...args): Promise<Reply> => {
      if (!senderFrame || senderFrame.parent || !isPage(senderFrame.url)) return { error: 'refused' };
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
