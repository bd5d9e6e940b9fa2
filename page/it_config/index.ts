import type { Feature } from '../app_shell/feature';

export const itConfig: Feature = { tag: 'it_config' };
