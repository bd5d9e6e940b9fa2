import type { Feature } from '../app_shell/feature';

export const reportAnalysis: Feature = { tag: 'report_analysis' };
