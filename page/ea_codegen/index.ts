import type { Feature } from '../app_shell/feature';

export const eaCodegen: Feature = { tag: 'ea_codegen' };
