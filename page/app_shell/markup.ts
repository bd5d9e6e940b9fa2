import { accountLayer } from './account/screens';
import type { Markup } from './feature';
import { homePage } from './home';
import { settingsPage } from './settings_page';

export const appShellMarkup: Markup = {
  pages: { 'ws-home': homePage, 'ws-settings': settingsPage },
  layers: accountLayer,
};
