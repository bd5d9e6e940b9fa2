import { PRODUCT } from '../../../bridge/product';
import { sectionButtons } from '../../app_shell/crumbs';
import { call } from '../../base/call';
import { button, textarea } from '../../base/components';
import { type Html, html } from '../../base/html';
import { icon } from '../../base/icons';
import { attachmentRows } from './attachments';

const notice = (): Html => html`<section class="card ask-notice" id="akNotice" role="status" hidden>
  ${icon('shield')}
  <div><h2 id="akNoticeText"></h2><p>Zud Or explains the messages of your engines and of MetaTrader 5, and tells you what to do, without leaving the App.</p></div>
</section>`;

const form = (): Html => html`<section class="card ask-form" id="akForm" aria-label="Your question" hidden>
  ${textarea({
    id: 'akQ',
    rows: 3,
    maxlength: 2000,
    placeholder:
      'Type your question, or paste the lines you see in MetaTrader 5. You can also paste or drop a screenshot here.',
    'aria-label': 'Your question',
  })}
  <div id="akAtts">${attachmentRows()}</div>
  <div class="ask-row">
    ${button('Add a screenshot', { id: 'akShotBtn' })}<input type="file" id="akFile" accept="image/*" hidden>
    <div class="ask-logs">
      <select class="in" id="akTerm" title="The MetaTrader 5 terminal whose logs to attach" aria-label="Terminal" hidden></select>
      ${button('Attach my logs', { id: 'akLogBtn', hidden: true, action: call('askMeLogs') })}
    </div>
    ${button('Ask', { kind: 'primary', id: 'akAsk', action: call('askMeSend') })}
  </div>
  <p class="hint">Take a screenshot rather than a photo of the screen: it reads far more reliably. Screenshots are read on this computer; only their text is sent. <span id="akPriv"></span></p>
</section>`;

export const askLayer =
  (): Html => html`<div class="cover ask" id="askme" role="region" aria-labelledby="askTitle" hidden>
<div class="crumb-row">
  <div class="crumb">${sectionButtons(({ target, ws }) => call('askMeGo', target, ws))}</div>
  ${button('Close', { action: call('askMeClose') })}
</div>
<div class="ask-page">
  <h1 id="askTitle">Zud Or</h1>
  <p class="ask-lead">Technical help for ${PRODUCT.name}, your engines and MetaTrader 5. Paste or attach what you see in the Experts or Journal tab, or type your question. Looking for how a feature works? <button type="button" class="link"${call('helpOpenPage')}>Open the Manual</button>.</p>
  ${notice()}
  ${form()}
  <div id="akFeed" aria-live="polite"></div>
</div>
</div>`;
