import { lend } from './helpers';
import type { PriceData, Progress } from './messages';
import { type Optimisation, optimise } from './optimisation';
import { BrokenPython, type PythonThread, startThread } from './thread';

/** Python with the Lab's engine in it. One thing at a time. */
export interface PythonRuntime {
  /** Of the engine. */
  version: string;
  /** The value of the last line. A long optimisation takes more Pythons, which do not know what this one changes. */
  runPython(code: string): Promise<unknown>;
  /** The result of one of the engine's runs as JSON text; `data` is the text or the bytes of a price file. */
  run(
    name: string,
    request: object,
    data: string | Uint8Array,
    progress: (...progress: Progress) => void,
  ): Promise<string>;
  /** The run ends soon, with what it has so far. */
  stop(): void;
}

/** After a crash the next order meets a fresh Python. */
async function startLasting(step: (text: string) => void): Promise<PythonThread> {
  let thread: PythonThread | undefined = await startThread(step);
  return {
    version: thread.version,
    get memory() {
      return thread?.memory ?? 0;
    },
    async ask(order, follower) {
      thread ??= await startThread();
      try {
        return await thread.ask(order, follower);
      } catch (error) {
        if (!(error instanceof BrokenPython)) throw error;
        thread.end();
        thread = undefined;
        thread = await startThread();
        throw new BrokenPython(`Python broke down and was started again. (${error.message})`);
      }
    },
    stop: () => thread?.stop(),
    end: () => thread?.end(),
  };
}

/** `step` is told what comes after the loading. */
export async function startPython(step: (text: string) => void): Promise<PythonRuntime> {
  const python = await startLasting(step);
  let optimisation: Optimisation | undefined;
  return {
    version: python.version,
    runPython: (code) => python.ask({ code }),
    async run(name, request, content, tell) {
      const data: PriceData = { bytes: new Blob([content as BlobPart]), isText: typeof content === 'string' };
      if (name !== 'run_optimisation_async')
        return python.ask(
          { run: name, request: JSON.stringify(request), data },
          { progress: (progress) => tell(...progress) },
        );
      optimisation = optimise(python, lend, request, data, tell);
      return optimisation.result.finally(() => {
        optimisation = undefined;
      });
    },
    stop: () => (optimisation ?? python).stop(),
  };
}
