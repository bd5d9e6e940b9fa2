import { ipcMain, type WebContents } from 'electron';
import { type Bridge, channel, type Handlers, type ObjectName, type Payload, type Reply } from './operations';
import { LOST, type Stored } from './stored';

let isPage = (_address: string): boolean => false;

/** Sets which documents may ask. Any other document in the window, or a frame in the page, could pass for the page. */
export const answerOnly = (test: typeof isPage): void => {
  isPage = test;
};

const mayAsk = ({ senderFrame }: Electron.IpcMainInvokeEvent | Electron.IpcMainEvent): boolean =>
  Boolean(senderFrame && !senderFrame.parent && isPage(senderFrame.url));

/** Answers an object's operations. A failure reaches the page with exactly its own message. */
export function answer<Name extends ObjectName>(name: Name, handlers: Handlers<Name>): void {
  for (const [operation, run] of Object.entries<(...args: any[]) => unknown>(handlers))
    ipcMain.handle(channel(name, operation), async (event, ...args): Promise<Reply> => {
      if (!mayAsk(event)) return { error: 'refused' };
      try {
        return { value: await run(...args) };
      } catch (error) {
        return { error: error instanceof Error ? error.message : String(error) };
      }
    });
}

/** Answers what the page's storage has lost, given what the browser has `found` there. The page waits for that. */
export function answerBeforePage(missing: (found: Stored) => Stored): void {
  ipcMain.on(LOST, (event, found: Stored) => {
    event.returnValue = mayAsk(event) ? missing(found) : {};
  });
}

/** Sends one message to the page's subscriber. */
export const send = <Name extends ObjectName, Op extends keyof Bridge[Name]>(
  page: WebContents,
  name: Name,
  operation: Op,
  payload: Payload<Name, Op>,
): void => page.send(channel(name, operation), payload);
