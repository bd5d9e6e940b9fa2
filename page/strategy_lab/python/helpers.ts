import { type PythonThread, startThread } from './thread';

/** What a run has for one more Python. It ends at once where nothing is left to do. */
export type Work = (python: PythonThread) => Promise<void>;

/**
 * Gives the work to so many Pythons `beside` this one, or fewer: the computer stays usable meanwhile. Where none can
 * start, or one fails, others have to do what it leaves.
 */
export type Lend = (work: Work, beside: PythonThread, atMost: number) => Promise<void>;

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
const starting = new Set<{ work: Work }>();

const sizeOf = ({ memory }: PythonThread): number => memory * MORE_MEMORY + OWN_MEMORY;

/** How many there can be that need as much memory as this one. */
async function roomBeside(python: PythonThread): Promise<number> {
  const free = (await window.qvComputer?.freeMemory()) ?? UNKNOWN;
  const held = [...resting.keys()].reduce((sum, one) => sum + sizeOf(one), 0);
  const fitting = Math.floor((free * OUR_SHARE + held) / sizeOf(python));
  return Math.max(0, Math.min(fitting, navigator.hardwareConcurrency - TAKEN_CORES));
}

async function help(python: PythonThread, work: Work): Promise<void> {
  clearTimeout(resting.get(python));
  resting.delete(python);
  try {
    await work(python);
  } catch {
    return python.end();
  }
  const end = () => {
    resting.delete(python);
    python.end();
  };
  resting.set(python, setTimeout(end, REST));
}

async function startHelper(work: Work): Promise<void> {
  const coming = { work };
  starting.add(coming);
  const python = await startThread().catch(() => undefined);
  starting.delete(coming);
  if (python) await help(python, coming.work);
}

export const lend: Lend = async (work, beside, atMost) => {
  const room = Math.min(await roomBeside(beside), atMost);
  const rested = [...resting.keys()].slice(0, room);
  for (const python of rested) void help(python, work);
  // Those of a run that was stopped meanwhile.
  for (const coming of starting) coming.work = work;
  for (let missing = room - rested.length - starting.size; missing > 0; missing--) {
    void startHelper(work);
    // The page answers between two starts.
    await new Promise((goOn) => setTimeout(goOn));
  }
};
