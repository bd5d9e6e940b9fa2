import { followAnalysis } from '../../report_analysis/state';
import { forgetSource } from './state';

export function startHolder(): void {
  followAnalysis('source holder', { loaded: forgetSource, clear: forgetSource });
}
