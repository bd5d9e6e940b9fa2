import { withoutAdded } from '../../mql_tools/source/changes/without_added';

/** What the Blueprint and the simulator put above a source that they have changed. */
const BLUEPRINT =
  /^\/\/ ╔═+╗\n\/\/ ║ {2}Blueprint-Patched Source.*\n(?:\/\/ [║╚].*\n)*(?:\/\/ \w.*\n(?:\/\/ {3}.*\n)*)*\n?/gm;
const SIMULATOR = /^\/\/\+-+\+\n\/\/\| {2}OPTIMISATION IMPACT SIMULATOR .*\n(?:\/\/\|.*\n)*\/\/\+-+\+\n/gm;

/** A source that is changed again gets one new box. */
export const withoutHeaderBoxes = (text: string): string => withoutAdded(withoutAdded(text, BLUEPRINT), SIMULATOR);
