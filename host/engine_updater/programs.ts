import { execFile, spawn } from 'node:child_process';

export interface Ended {
  /** The exit code; null when the program could not run, or took too long. */
  code: number | null;
  out: string;
}

/** Other programs of this computer. Arguments go as a list, never through a shell. */
export interface Programs {
  run(program: string, args: string[], options?: { timeout?: number; env?: Record<string, string> }): Promise<Ended>;
  /** Starts a program that goes on by itself. */
  launch(program: string, args: string[], folder?: string): void;
}

export const thisComputersPrograms: Programs = {
  run: (program, args, { timeout = 20_000, env = {} } = {}) =>
    new Promise((resolve) => {
      const options = { timeout, env: { ...process.env, ...env }, windowsHide: true };
      execFile(program, args, options, (error, out) => {
        const code = error ? (typeof error.code === 'number' ? error.code : null) : 0;
        resolve({ code, out });
      });
    }),
  launch(program, args, cwd) {
    const child = spawn(program, args, { cwd, detached: true, stdio: 'ignore' });
    child.on('error', (error) => console.error(`[engine updater] could not start ${program}:`, error));
    child.unref();
  },
};
