import { setTimeout as pause } from 'node:timers/promises';
import { Follower } from '../../app/qv_watch/follower';
import { splitLine } from '../../bridge/log_lines';
import type { TestTerminal } from './terminal';

/** "Trend (EURUSD,M5)"; the Journal's sources are single words. */
const isEngine = (source: string): boolean => /\(.+,\w+\)$/.test(source);

/** Writes the lines of a day log once more, as if they happened now. */
export async function playLog(terminal: TestTerminal, file: string, linesPerSecond: number): Promise<number> {
  const lines = [...new Follower('journal', file).parts()].flat().flatMap((line) => splitLine(line) ?? []);
  const began = performance.now();
  for (const [n, { source, message }] of lines.entries()) {
    const early = (n * 1000) / linesPerSecond - (performance.now() - began);
    if (early > 0) await pause(early);
    terminal.log(isEngine(source) ? 'experts' : 'journal', source, message);
  }
  return lines.length;
}
