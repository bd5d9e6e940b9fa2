import type { Markup } from './app_shell/feature';
import { appShellMarkup } from './app_shell/markup';
import { customBuildMarkup } from './custom_build/markup';
import { itConfigMarkup } from './it_config/markup';
import { reportAnalysisMarkup } from './report_analysis/markup';

/** What the subsystems add to the document. */
export const MARKUP: Markup[] = [appShellMarkup, customBuildMarkup, itConfigMarkup, reportAnalysisMarkup];
