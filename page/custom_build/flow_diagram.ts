import type { Feature } from '../app_shell/feature';

export const strategyFlow: Feature = { tag: 'flow_diagram' };
