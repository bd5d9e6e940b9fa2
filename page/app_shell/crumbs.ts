import type { Feature } from './feature';

export const crumbs: Feature = { tag: 'crumbs' };
