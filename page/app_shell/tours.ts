import type { Feature } from './feature';

export const tours: Feature = { tag: 'tours' };
