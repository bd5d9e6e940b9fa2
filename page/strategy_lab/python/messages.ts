/** What the page asks of a thread in which Python runs, one after another, each with a port for its answers. */
export type Order =
  /** Starts Python with these modules: their sources by path, as JSON text. The answer is the engine's version. */
  | { modules: string }
  /** The answer is the value of the last line. */
  | { code: string }
  /** The answer is the result as JSON text. `takes`: the run asks for its work piece by piece. */
  | { run: string; request: string; data?: PriceData; takes?: boolean };

/** `isText`: the bytes are UTF-8 text, else a packed file. Threads share a Blob without a copy in the page. */
export interface PriceData {
  bytes: Blob;
  isText: boolean;
}

export type Progress = [done: number, total: number, label: string];

export type Answer =
  /** May come often. */
  | { progress: Progress }
  /**
   * What the last piece has led to, and how large the whole is. The reply is a number, or nothing: then it ends.
   * `memory` is what Python holds, in bytes.
   */
  | { size: string; result?: string; memory: number }
  | { value: unknown }
  /** `broken`: Python itself has failed and can do nothing any more. */
  | { fault: string; broken: boolean };

/** Goes back to the port of an order. */
export type Reply =
  /** The run ends soon. */
  'stop' | { next?: number };
