import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';

interface Call {
  method: string;
  resolve(result: any): void;
  reject(error: Error): void;
}

/** One browser process, driven over the DevTools protocol. Each event is emitted under its method's name. */
export interface Browser extends EventEmitter {
  readonly ended: Promise<void>;
  send(method: string, params?: object, sessionId?: string): Promise<any>;
}

/** Messages end with a zero byte and arrive in pieces of any size. */
function onMessage(stream: Readable, receive: (message: any) => void): void {
  let parts: Buffer[] = [];
  stream.on('data', (data: Buffer) => {
    let rest = data;
    for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
      receive(JSON.parse(Buffer.concat([...parts, rest.subarray(0, end)]).toString()));
      parts = [];
      rest = rest.subarray(end + 1);
    }
    if (rest.length) parts.push(rest);
  });
}

/** Talks over two pipes, so that no port is open. The browser ends when the pipes close. */
export function startBrowser(program: string, args: string[], env: NodeJS.ProcessEnv): Browser {
  const child = spawn(program, ['--remote-debugging-pipe', ...args], {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'ignore', process.env.BROWSER_WINDOW_LOG ? 'inherit' : 'ignore', 'pipe', 'pipe'],
    // Ctrl+C in the terminal is for this process, which then closes the browser.
    detached: process.platform !== 'win32',
  });
  const input = child.stdio[3] as Writable;
  const output = child.stdio[4] as Readable;
  const calls = new Map<number, Call>();
  let lastCall = 0;

  const browser: Browser = Object.assign(new EventEmitter(), {
    ended: new Promise<void>((resolve) => {
      const end = () => {
        for (const { method, reject } of calls.values()) reject(new Error(`${method}: the browser has ended`));
        calls.clear();
        resolve();
      };
      child.once('exit', end).once('error', end);
    }),
    send: (method: string, params: object = {}, sessionId?: string) =>
      new Promise<any>((resolve, reject) => {
        const id = ++lastCall;
        calls.set(id, { method, resolve, reject });
        input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      }),
  });
  input.on('error', () => {}); // The browser closes its pipe when it ends, and `ended` settles then.
  onMessage(output, ({ id, method, params, sessionId, result, error }) => {
    const call = calls.get(id);
    if (!call) return browser.emit(method, params, sessionId);
    calls.delete(id);
    return error ? call.reject(new Error(`${call.method}: ${error.message}`)) : call.resolve(result);
  });
  return browser;
}
