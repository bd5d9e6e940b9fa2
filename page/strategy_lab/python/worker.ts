/** A thread of its own for Python: whatever it does, the page goes on answering. */
import type { PyodideAPI } from 'pyodide';
import type { Answer, Order, PriceData, Reply } from './messages';

/**
 * A run's data lives as long as its call. What refers to each other waits for the collector. One piece of shared work
 * that lacks memory may find it in a fresh Python.
 */
const ENTRY = `
import gc, json, sys
sys.path.insert(0, '/app')
from py_engine import __version__, harness

async def run(name, request, data, is_text, progress, take, failed):
    try:
        settings = json.loads(request)
        if data:
            settings['csv_text'] = data.to_bytes().decode() if is_text else data.to_bytes()
            data = None
        if take:
            settings['take'] = take
        return await harness.js_call_kw_async(name, settings, progress)
    except Exception as fault:
        failed(str(fault), bool(take) and isinstance(fault.__cause__, MemoryError))
    finally:
        settings = None
        gc.collect()

run
`;

/** The memory itself is no part of its interface. */
let python: PyodideAPI & { _module?: { HEAP8: Int8Array } };
let run: (name: string, request: string, data: Uint8Array | undefined, ...rest: unknown[]) => Promise<string>;

async function start(modules: string, told: () => void): Promise<string> {
  const folder = new URL('.', location.href).href;
  const { loadPyodide } = await import(`${folder}pyodide.mjs`);
  python = await loadPyodide({ indexURL: folder });
  told();
  for (const [path, source] of Object.entries<string>(JSON.parse(modules))) {
    const file = `/app/${path}`;
    python.FS.mkdirTree(file.slice(0, file.lastIndexOf('/')));
    python.FS.writeFile(file, source);
  }
  run = python.runPython(ENTRY);
  return python.globals.get('__version__');
}

const read = async (data?: PriceData) => data && new Uint8Array(await data.bytes.arrayBuffer());

async function follow(order: Order, port: MessagePort): Promise<Answer> {
  const tell = (answer: Answer) => port.postMessage(answer);
  let stopped = false;
  const progress = (done: number, total: number, label: string) => {
    tell({ progress: [done, total, label] });
    return !stopped;
  };
  if ('modules' in order) return { value: await start(order.modules, () => progress(0, 0, 'Installing py_engine…')) };
  if ('code' in order) return { value: await python.runPythonAsync(order.code) };
  let goOn: (next?: number) => void;
  port.onmessage = ({ data: reply }: MessageEvent<Reply>) => {
    if (reply === 'stop') stopped = true;
    else goOn(reply.next);
  };
  const take = (size: string, result?: string) =>
    new Promise((next) => {
      goOn = next;
      tell({ size, result, memory: python._module?.HEAP8.length ?? 0 });
    });
  let fault: Answer | undefined;
  const failed = (text: string, broken: boolean) => {
    fault = { fault: text, broken };
  };
  const { data, takes } = order;
  const value = await run(
    order.run,
    order.request,
    await read(data),
    data?.isText,
    progress,
    takes ? take : undefined,
    failed,
  );
  return fault ?? { value };
}

/** Where the last order is answered. */
let port: MessagePort | undefined;
/** Between two orders nobody hears of it: the next one is answered with it. */
let crash: Answer | undefined;

addEventListener('message', async ({ data, ports }: MessageEvent<Order>) => {
  port = ports[0]!;
  let answer: Answer;
  try {
    answer = crash ?? (await follow(data, port));
  } catch (error) {
    const { name, message } = error as Error;
    // Of a Python error the last line says what it is; above it stands the way there.
    answer = { fault: message.trim().split('\n').at(-1)!, broken: name !== 'PythonError' };
  }
  port.postMessage(answer);
});

// A crash between two turns of a run would leave that run without an answer for ever.
function tellCrash(event: Event, error: unknown): void {
  event.preventDefault();
  crash = { fault: String(error), broken: true };
  port?.postMessage(crash);
}
addEventListener('error', (event) => tellCrash(event, event.error));
addEventListener('unhandledrejection', (event) => tellCrash(event, event.reason));
