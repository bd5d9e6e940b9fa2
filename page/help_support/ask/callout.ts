import { call } from '../../base/call';
import { button } from '../../base/components';
import { type Html, html } from '../../base/html';

/** The way from the chapters on troubles to Zud Or. */
export const askCallout = (): Html => html`<div class="ask-callout">
  <p><strong>Something not working, or a message you don’t understand?</strong><small>Type it, add a screenshot or attach your logs, and get the answer here in the App.</small></p>
  ${button('Zud Or', { kind: 'primary', action: call('askMeOpen') })}
</div>`;
