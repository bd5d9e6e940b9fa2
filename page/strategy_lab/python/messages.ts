/** What the page asks of the thread in which Python runs, one after another, each with a port for its answers. */
export type Order =
  /** Starts Python with these modules, by their path. The answer is the engine's version. */
  | { modules: Record<string, string> }
  /** The answer is the value of the last line. */
  | { code: string }
  /** The answer is the result as JSON text. `isText`: the price data is UTF-8 text, else a packed file. */
  | { run: string; request: string; data: Uint8Array; isText: boolean };

export type Progress = [done: number, total: number, label: string];

export type Answer =
  /** May come often. A message back to the same port asks the run to stop. */
  | { progress: Progress }
  | { value: unknown }
  /** `broken`: Python itself has failed and can do nothing any more. */
  | { fault: string; broken: boolean };
