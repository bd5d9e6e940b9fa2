import { appShellMarkup } from './app_shell/markup';
import type { Markup } from './app_shell/pages';
import { brainModulesMarkup } from './brain_modules/markup';
import { buildClientMarkup } from './build_client/markup';
import { customBuildMarkup } from './custom_build/markup';
import { deepToolsMarkup } from './deep_tools/markup';
import { helpSupportMarkup } from './help_support/markup';
import { hostedSeatMarkup } from './hosted_seat/markup';
import { itConfigMarkup } from './it_config/markup';
import { liveMonitoringMarkup } from './live_monitoring/markup';
import { mqlToolsMarkup } from './mql_tools/markup';
import { reportAnalysisMarkup } from './report_analysis/markup';
import { strategyFlowMarkup } from './strategy_flow/markup';
import { strategyLabMarkup } from './strategy_lab/markup';
import { templateLibraryMarkup } from './template_library/markup';

/** What the subsystems add to the document, by their folder. */
export const MARKUP: Record<string, Markup> = {
  app_shell: appShellMarkup,
  brain_modules: brainModulesMarkup,
  build_client: buildClientMarkup,
  custom_build: customBuildMarkup,
  deep_tools: deepToolsMarkup,
  help_support: helpSupportMarkup,
  hosted_seat: hostedSeatMarkup,
  it_config: itConfigMarkup,
  live_monitoring: liveMonitoringMarkup,
  mql_tools: mqlToolsMarkup,
  report_analysis: reportAnalysisMarkup,
  strategy_flow: strategyFlowMarkup,
  strategy_lab: strategyLabMarkup,
  template_library: templateLibraryMarkup,
};
