import type { Feature } from './feature';

export const flags: Feature = { tag: 'flags' };
