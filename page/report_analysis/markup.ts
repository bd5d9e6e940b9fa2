import type { Markup } from '../app_shell/feature';
import { candlesPage } from './pages/candles';
import { comparePage } from './pages/compare';
import { indicatorsPage } from './pages/indicators';
import { loadPage } from './pages/load';
import { monteCarloPage } from './pages/monte_carlo';
import { overviewPage } from './pages/overview';
import { regimePage } from './pages/regime';
import { timePage } from './pages/time';
import { tpslPage } from './pages/tpsl';
import { tradeLogPage } from './pages/trade_log';
import { walkForwardPage } from './pages/walk_forward';

export const reportAnalysisMarkup: Markup = {
  pages: {
    'anl-page-upload': loadPage,
    'anl-page-overview': overviewPage,
    'anl-page-tpsl': tpslPage,
    'anl-page-time': timePage,
    'anl-page-indicators': indicatorsPage,
    'anl-page-candles': candlesPage,
    'anl-page-montecarlo': monteCarloPage,
    'anl-page-walkforward': walkForwardPage,
    'anl-page-regime': regimePage,
    'anl-page-trades': tradeLogPage,
    'anl-page-compare': comparePage,
  },
};
