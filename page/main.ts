import { account } from './app_shell/account';
import { boot } from './app_shell/boot';
import { crumbs } from './app_shell/crumbs';
import { drawer } from './app_shell/drawer';
import { flags } from './app_shell/flags';
import { keyboard } from './app_shell/keyboard';
import { navigation } from './app_shell/navigation';
import { settings } from './app_shell/settings';
import { theme } from './app_shell/theme';
import { tours } from './app_shell/tours';
import { calls } from './base/call';
import { decimalComma } from './base/decimal_comma';
import { escapes } from './base/escape';
import { startPage } from './base/feature';
import { guards } from './base/guards';
import { questions } from './base/questions';
import { tipBox } from './base/tip_box';
import { toasts } from './base/toast';
import { leaving } from './base/unsaved';
import { brainModules } from './brain_modules';
import { buildClient } from './build_client';
import { customBuild } from './custom_build';
import { deepTools } from './deep_tools';
import { helpSupport } from './help_support';
import { hostedSeat } from './hosted_seat';
import { itConfig } from './it_config';
import { liveMonitoring } from './live_monitoring';
import { logFiles } from './live_monitoring/log_files';
import { mqlTools } from './mql_tools';
import { reportAnalysis } from './report_analysis';
import { strategyFlow } from './strategy_flow';
import { strategyLab } from './strategy_lab';
import { templateLibrary } from './template_library';

// The order matters: hooks on `showPage` and `go` run in the order in which the features add them.
startPage(
  [
    theme,
    calls,
    escapes,
    guards,
    decimalComma,
    questions,
    tipBox,
    toasts,
    leaving,
    account,
    navigation,
    drawer,
    settings,
    strategyFlow,
    customBuild,
    brainModules,
    itConfig,
    reportAnalysis,
    strategyLab,
    liveMonitoring,
    logFiles,
    mqlTools,
    deepTools,
    hostedSeat,
    ...helpSupport,
    buildClient,
    templateLibrary,
    crumbs,
    keyboard,
    tours,
    flags,
  ],
  boot,
);
