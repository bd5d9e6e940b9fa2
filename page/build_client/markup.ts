import type { Markup } from '../app_shell/pages';
import { html } from '../base/html';
import { installPicker } from './install_picker';
import { myBuildsDialog } from './my_builds';
import { optimisePanel } from './optimise/panel';

export const buildClientMarkup: Markup = {
  layers: () => html`${installPicker()}${myBuildsDialog()}${optimisePanel()}`,
};
