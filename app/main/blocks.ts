import { hooks } from '../../host/hooks';

/** A part of the host that may fail without taking the others with it. */
export interface HostBlock {
  /** Marks its log lines: "[tag] …". */
  tag: string;
  /** Runs when the program loads. What it returns runs once the platform is ready and the window, if any, is made. */
  wire(): (() => void) | undefined;
}

/** Wires the blocks, and returns their ready steps in the same order. */
export function wireBlocks(blocks: HostBlock[]): (() => void)[] {
  const guarded = <T>(tag: string, step: () => T): T | undefined => {
    // A second start goes on for a moment after it was told to end.
    if (hooks.secondStart) return undefined;
    try {
      return step();
    } catch (error) {
      console.error(`[${tag}] block failed`, error);
      return undefined;
    }
  };
  return blocks.flatMap(({ tag, wire }) => {
    const ready = guarded(tag, wire);
    return ready ? [() => guarded(tag, ready)] : [];
  });
}
