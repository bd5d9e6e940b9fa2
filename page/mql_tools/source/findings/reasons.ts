/** Why a source cannot take a change, worded to follow what the change is called. */
export const NO_TICK = 'the source has no OnTick function of its own';
export const NO_MAGIC = 'the source puts no magic number of its own on its orders';
/** A warning, beside what closes or stops each trade for itself. */
export const FREES_LEVELS =
  'Its lots grow from one open trade to the next: closing one alone makes room for a larger one.';
export const noInput = (name: string): string => `the source declares no input ${name}`;
export const isTaken = (name: string): string => `the source uses the name ${name} for something else`;
