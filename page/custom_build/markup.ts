import type { Markup } from '../app_shell/feature';
import { basicPage } from './pages/basic';
import { candlePage } from './pages/candle';
import { entryPage } from './pages/entry';
import { exitPage } from './pages/exit';
import { indicatorsPage } from './pages/indicators';
import { manualPage } from './pages/manual';
import { positionsPage } from './pages/positions';
import { riskPage } from './pages/risk';

export const customBuildMarkup: Markup = {
  pages: {
    'page-basic': basicPage,
    'page-indicators': indicatorsPage,
    'page-entry': entryPage,
    'page-exit': exitPage,
    'page-risk': riskPage,
    'page-positions': positionsPage,
    'page-candle': candlePage,
    'page-manual': manualPage,
  },
};
