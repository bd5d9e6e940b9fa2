import type { Markup } from '../app_shell/pages';
import { html } from '../base/html';
import { outputDialog } from './output_dialog';
import { basicPage } from './pages/basic';
import { candlePage } from './pages/candle';
import { customIndicatorsPage } from './pages/custom_indicators';
import { entryPage } from './pages/entry';
import { exitPage } from './pages/exit';
import { hedgingPage } from './pages/hedging';
import { indicatorsPage } from './pages/indicators';
import { manualPage } from './pages/manual';
import { positionsPage } from './pages/positions';
import { riskPage } from './pages/risk';
import { timePage } from './pages/time';

export const customBuildMarkup: Markup = {
  pages: {
    'page-basic': basicPage,
    'page-indicators': indicatorsPage,
    'page-custom-indicators': customIndicatorsPage,
    'page-entry': entryPage,
    'page-exit': exitPage,
    'page-risk': riskPage,
    'page-positions': positionsPage,
    'page-hedging': hedgingPage,
    'page-time': timePage,
    'page-candle': candlePage,
    'page-manual': manualPage,
  },
  layers: () => html`${outputDialog()}<input type="file" id="configFile" accept=".json" hidden>`,
};
