import type { Feature } from '../../base/feature';

export const ask: Feature = { tag: 'ask' };
