import { accountLayer } from './account/screens';
import { homePage } from './home';
import type { Markup } from './pages';
import { settingsPage } from './settings_page';

export const appShellMarkup: Markup = {
  pages: { 'ws-home': homePage, 'ws-settings': settingsPage },
  layers: accountLayer,
};
