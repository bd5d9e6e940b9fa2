import { itCrumbRow } from '../app_shell/crumbs';
import type { Markup } from '../app_shell/pages';
import { call } from '../base/call';
import { button, card, helpOn, input, select } from '../base/components';
import { html } from '../base/html';
import { CARDS } from './cards';
import { printCard, printRetired } from './cards/markup';
import { STYLES } from './engine_styles';

const heading = html`<h1 class="page-title">Davoduzired Aderire</h1>
<p class="page-lead">Choose a ready engine, set it up on its card, then check and build its preset with “Generate EA”.</p>`;

const nameCard = card({
  title: html`EA Name${helpOn('EA Name', 'A short tag that tells this build and its trades apart in reports: 1 to 8 letters, digits or underscores. It has no effect on trading, and may stay empty.')}`,
  body: html`${input({ id: 'eaSlugIT', class: 'eng-name', placeholder: 'e.g. ULVR_T1', maxlength: 8, 'aria-label': 'EA Name', 'aria-describedby': 'eaSlugIT-err' })}
    <p class="hint" id="eaSlugIT-err" role="status" hidden></p>
    ${button('Engine Installation Guide', { kind: 'quiet', small: true, class: 'eng-install-guide', title: 'From Generate EA to a running engine in MetaTrader 5, step by step', action: call('qvOpenGuides', 'ginstall') })}`,
});

const styleCard = card({
  id: 'itStyleCard',
  title: html`Engine — Trading Style${helpOn('Engine', 'Each engine has a card of its own below. Choosing another one changes no value: you find every card as you left it.')}`,
  body: html`${select({ id: 'itStyleSel', 'aria-label': 'Engine', value: 'v3', list: STYLES.map(({ style, name }) => [style, name] as const) })}
    <p class="eng-banner" id="itV3Banner" hidden></p>
    <div class="eng-guide" id="itEngGuide">
      <div><h3>Before you trade <span id="itEngGuideName">this engine</span>, read its Feature Guide</h3><p class="hint" id="itEngGuideBlurb"></p></div>
      ${button('⬇ Download the Feature Guide (PDF)', { id: 'itEngGuideBtn', small: true, action: call('qvDownloadEngineGuide') })}
    </div>`,
});

export const itConfigMarkup: Markup = {
  pages: {
    'page-intelligent-trading': () =>
      html`${itCrumbRow()}${heading}<div class="eng-setup">${nameCard}${styleCard}</div>${CARDS.map(printCard)}${printRetired()}`,
  },
};
