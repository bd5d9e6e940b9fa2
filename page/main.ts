import { account } from './app_shell/account';
import { boot } from './app_shell/boot';
import { calls } from './app_shell/call';
import { crumbs } from './app_shell/crumbs';
import { drawer } from './app_shell/drawer';
import { startPage } from './app_shell/feature';
import { flags } from './app_shell/flags';
import { guards } from './app_shell/guards';
import { keepFocus } from './app_shell/keep_focus';
import { navigation } from './app_shell/navigation';
import { settings } from './app_shell/settings';
import { theme } from './app_shell/theme';
import { tipBox } from './app_shell/tip_box';
import { toasts } from './app_shell/toast';
import { tours } from './app_shell/tours';
import { customBuild } from './custom_build';
import { eaCodegen } from './ea_codegen';
import { itConfig } from './it_config';
import { reportAnalysis } from './report_analysis';
import { strategyFlow } from './strategy_flow';
import { templateLibrary } from './template_library';

// The order matters: hooks on `showPage` and `go` run in the order in which the features add them.
startPage(
  [
    theme,
    calls,
    guards,
    tipBox,
    toasts,
    account,
    navigation,
    drawer,
    settings,
    strategyFlow,
    customBuild,
    eaCodegen,
    itConfig,
    reportAnalysis,
    templateLibrary,
    crumbs,
    keepFocus,
    tours,
    flags,
  ],
  boot,
);
