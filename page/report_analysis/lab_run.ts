import type { Settings } from './types';

/** How a run of the Strategy Lab names its source among its settings. */
export const LAB = 'Strategy Lab — Python Engine';

/** Also for a run that was kept in a comparison slot. */
export const isLabRun = ({ Source }: Settings): boolean => Source === LAB;
