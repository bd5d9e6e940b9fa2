import type { Markup } from '../app_shell/feature';

export const customBuildMarkup: Markup = {};
