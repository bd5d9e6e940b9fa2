import type { Markup } from '../app_shell/pages';
import { codeAnalyserPage } from './code_analyser/markup';
import { optimiserPage } from './optimiser/markup';

export const mqlToolsMarkup: Markup = {
  pages: { 'page-analyser': codeAnalyserPage, 'anl-page-optimizer': optimiserPage },
};
