import type { Feature } from '../../base/feature';

export const help: Feature = { tag: 'help' };
