/** More Pythons beside the first one, while there is much to do. The computer stays usable meanwhile. */
import { type PythonThread, startThread } from './thread';

/** Next to what its Python holds, a thread has code and data of its own. */
const OWN_MEMORY = 60 * 2 ** 20;
/** Of the free memory: the terminals want some, too. */
const OUR_SHARE = 0.5;
/** Free memory where no host tells it. */
const UNKNOWN = 2 ** 31;
/** Milliseconds that they wait for another run, as a start takes a second. */
const REST = 60_000;

const resting = new Map<PythonThread, ReturnType<typeof setTimeout>>();

/** How many there can be that need as much memory as this Python. One core stays free for page and terminals. */
export async function roomBeside({ memory }: PythonThread): Promise<number> {
  const free = (await window.qvComputer?.freeMemory()) ?? UNKNOWN;
  const held = [...resting.keys()].reduce((sum, python) => sum + python.memory + OWN_MEMORY, 0);
  const fitting = Math.floor((free * OUR_SHARE + held) / (memory + OWN_MEMORY));
  return Math.max(0, Math.min(fitting, navigator.hardwareConcurrency - 2));
}

/** Gives the work to one of them. Where it cannot start or fails, the others do what it leaves. */
export async function withHelper(work: (python: PythonThread) => Promise<void>): Promise<void> {
  let python: PythonThread | undefined;
  try {
    python = takeRested() ?? (await startThread());
    await work(python);
    rest(python);
  } catch {
    python?.end();
  }
}

function takeRested(): PythonThread | undefined {
  const [python] = resting.keys();
  if (!python) return undefined;
  clearTimeout(resting.get(python));
  resting.delete(python);
  return python;
}

function rest(python: PythonThread): void {
  const end = () => {
    resting.delete(python);
    python.end();
  };
  resting.set(python, setTimeout(end, REST));
}
