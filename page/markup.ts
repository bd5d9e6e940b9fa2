import { appShellMarkup } from './app_shell/markup';
import type { Markup } from './base/feature';
import { customBuildMarkup } from './custom_build/markup';
import { itConfigMarkup } from './it_config/markup';
import { reportAnalysisMarkup } from './report_analysis/markup';
import { strategyFlowMarkup } from './strategy_flow/markup';
import { templateLibraryMarkup } from './template_library/markup';

/** What the subsystems add to the document. */
export const MARKUP: Markup[] = [
  appShellMarkup,
  customBuildMarkup,
  itConfigMarkup,
  reportAnalysisMarkup,
  strategyFlowMarkup,
  templateLibraryMarkup,
];
