import { buildRoot } from '../../bridge/log_lines';
import { cutMiddle } from '../base/components';
import type { Html } from '../base/html';

/** What only the trader calls an engine: "EA_XAUUSD_1798249011211 (trend)". */
let ownName = (engine: string): string => engine;

/** For whoever knows the trader's builds. */
export function takeNames(namer: typeof ownName): void {
  ownName = namer;
}

export const engineText = (engine: string): string => ownName(engine);

/** Builds for one symbol differ in the last digits of their names: "…1211_r184b (trend)". */
const DIGITS = 4;

/** On one line, however short. */
export function printEngine(engine: string): Html {
  const text = engineText(engine);
  return cutMiddle(text, text.length - buildRoot(engine).length + DIGITS);
}
