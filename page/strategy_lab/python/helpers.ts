import { type PythonThread, startThread } from './thread';

/** More Pythons beside the first one, while there is much to do. The computer stays usable meanwhile. */
export interface Helpers {
  /** How many there can be that need as much memory as this one. */
  roomBeside(python: PythonThread): Promise<number>;
  /** Gives the work to one of them. Where none can start, or it fails, others have to do what it leaves. */
  lend(work: (python: PythonThread) => Promise<void>): Promise<void>;
}

/** Next to what its Python holds once it has read the prices, a thread has indicators, code and data of its own. */
const MORE_MEMORY = 1.25;
const OWN_MEMORY = 60 * 2 ** 20;
/** Of the free memory: the terminals want some, too. */
const OUR_SHARE = 0.5;
/** Free memory where no host tells it. */
const UNKNOWN = 2 ** 31;
/** One core for the first Python, and one for the page and the terminals. */
const TAKEN_CORES = 2;
/** Milliseconds that they wait for another run, as a start takes a second. */
const REST = 60_000;

const resting = new Map<PythonThread, ReturnType<typeof setTimeout>>();

const sizeOf = ({ memory }: PythonThread): number => memory * MORE_MEMORY + OWN_MEMORY;

function takeRested(): PythonThread | undefined {
  const [python] = resting.keys();
  if (python) {
    clearTimeout(resting.get(python));
    resting.delete(python);
  }
  return python;
}

function rest(python: PythonThread): void {
  const end = () => {
    resting.delete(python);
    python.end();
  };
  resting.set(python, setTimeout(end, REST));
}

export const helpers: Helpers = {
  async roomBeside(python) {
    const free = (await window.qvComputer?.freeMemory()) ?? UNKNOWN;
    const held = [...resting.keys()].reduce((sum, one) => sum + sizeOf(one), 0);
    const fitting = Math.floor((free * OUR_SHARE + held) / sizeOf(python));
    return Math.min(fitting, navigator.hardwareConcurrency - TAKEN_CORES);
  },
  async lend(work) {
    let python: PythonThread | undefined;
    try {
      python = takeRested() ?? (await startThread());
      await work(python);
      rest(python);
    } catch {
      python?.end();
    }
  },
};
