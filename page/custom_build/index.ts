import type { Feature } from '../app_shell/feature';

export const customBuild: Feature = { tag: 'custom_build' };
