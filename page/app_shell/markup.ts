import type { Markup } from './feature';

export const appShellMarkup: Markup = {};
