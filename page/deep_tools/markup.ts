import type { Markup } from '../app_shell/pages';
import { blueprintPage } from './blueprint/markup';
import { reverseApplyDialog } from './blueprint/reverse_apply';
import { deepAnalysisPage } from './deep_analysis/markup';
import { simulatorPage } from './simulator/markup';

export const deepToolsMarkup: Markup = {
  pages: {
    'anl-page-deep': deepAnalysisPage,
    'anl-page-strategy': blueprintPage,
    'anl-page-simulator': simulatorPage,
  },
  layers: reverseApplyDialog,
};
