import type { Markup } from '../app_shell/feature';
import { loadPage } from './pages/load';
import { overviewPage } from './pages/overview';

export const reportAnalysisMarkup: Markup = {
  pages: {
    'anl-page-upload': loadPage,
    'anl-page-overview': overviewPage,
  },
};
