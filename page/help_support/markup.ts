import type { Markup } from '../app_shell/pages';
import { html } from '../base/html';
import { askLayer } from './ask/markup';
import { helpLayer } from './help/markup';

/** Zud Or comes last: opened from inside the Manual, it covers it. */
export const helpSupportMarkup: Markup = { layers: () => html`${helpLayer()}${askLayer()}` };
