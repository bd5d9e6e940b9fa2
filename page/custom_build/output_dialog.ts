import { PRODUCT } from '../../bridge/product';
import { call } from '../base/call';
import { button, dialog, notice } from '../base/components';
import { type Html, html } from '../base/html';

/** Shows the generated source; other features read it here too. */
export const outputDialog = (): Html =>
  dialog({
    id: 'outputModal',
    titleId: 'outputModalTitle',
    title: '⚡ Generated MQL5 EA Code',
    size: 'wide',
    close: call('closeModal'),
    body: html`${notice('', 'red', { id: 'outputNotInEa', hidden: true })}
      <pre id="output" class="source" tabindex="0" hidden></pre>
      ${notice(
        html`An EA that uses Virar Intelligence contacts the build service directly. In MetaTrader 5, under
          <strong>Tools → Options → Expert Advisors</strong>, add this address to the list "Allow WebRequest for listed URL":
          <code class="address">${PRODUCT.buildService}</code><br>
          Virar Intelligence is currently part of Custom Build only; the Davoduzired Aderire engines run on their own, independent logic and do not use it. The entry is made once per MT5 installation.`,
        'amber',
      )}`,
    footer: html`
      ${button('🔨 Build .ex5 (Compiled)', { id: 'buildEx5Btn', kind: 'primary', action: call('buildEX5') })}
      ${button('⬇️ Download .mq5', { id: 'dlMq5Btn', action: call('downloadMQ5') })}
      ${button('📋 Copy to Clipboard', { id: 'copyCodeBtn', action: call('copyCode') })}
      ${button('Close', { kind: 'quiet', action: call('closeModal') })}`,
  });
