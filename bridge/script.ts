/** Runs before the page, in a world of its own, and gives it the bridge's objects. */
import { contextBridge, ipcRenderer } from 'electron';
import { hostInfo } from './host_info';
import { BRIDGE, channel, type ObjectName, type Reply } from './operations';
import { LOST, type Stored } from './stored';

async function ask(name: string, args: unknown[]): Promise<unknown> {
  const reply: Reply = await ipcRenderer.invoke(name, ...args);
  if ('error' in reply) throw new Error(reply.error);
  return reply.value;
}

/** The latest subscriber is the only one. */
function subscribe(name: string, callback: (payload: unknown) => void): void {
  ipcRenderer.removeAllListeners(name);
  ipcRenderer.on(name, (_event, payload) => {
    try {
      callback(payload);
    } catch {
      // One bad message never stops the next.
    }
  });
}

for (const [object, operations] of Object.entries(BRIDGE)) {
  const offered = Object.entries(operations).map(([operation, { kind }]) => {
    const name = channel(object as ObjectName, operation);
    const run =
      kind === 'request'
        ? (...args: unknown[]) => ask(name, args)
        : (callback: (payload: unknown) => void) => subscribe(name, callback);
    return [operation, run];
  });
  contextBridge.exposeInMainWorld(object, Object.fromEntries(offered));
}
contextBridge.exposeInMainWorld('hostInfo', hostInfo(process.platform));

try {
  // The page reads its storage from its first line on.
  const lost: Stored = ipcRenderer.sendSync(LOST, { ...localStorage });
  for (const [key, text] of Object.entries(lost)) localStorage.setItem(key, text);
} catch {
  // A page that can store nothing works, too.
}
