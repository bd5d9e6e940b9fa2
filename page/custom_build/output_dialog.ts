import { PRODUCT } from '../../bridge/product';
import { call } from '../base/call';
import { numberedSource } from '../base/code';
import { button, dialog, notice } from '../base/components';
import { type Html, html } from '../base/html';

/** Shows the generated source; other features read it here too. */
export const outputDialog = (): Html =>
  dialog({
    id: 'outputModal',
    titleId: 'outputModalTitle',
    title: '⚡ Generated MQL5 EA Code',
    size: 'full',
    close: call('closeModal'),
    body: html`<div class="output-notes">
        ${notice('', 'red', { id: 'outputNotInEa', hidden: true })}
        ${notice('', 'amber', { id: 'outputNotices', hidden: true })}
        ${notice(
          html`An EA that uses Virar Intelligence contacts the build service directly. In MetaTrader 5, under
            <strong>Tools → Options → Expert Advisors</strong>, add this address to the list "Allow WebRequest for listed URL":
            <code class="address">${PRODUCT.buildService}</code>
            Virar Intelligence is currently part of Custom Build only; the Davoduzired Aderire engines run on their own, independent logic and do not use it. The entry is made once per MT5 installation.`,
          'grey',
          { id: 'outputVirar' },
        )}
      </div>
      ${numberedSource('output', 'Generated MQL5 source', { autofocus: true })}`,
    footer: html`${button('📦 My builds', { kind: 'quiet', class: 'aside-action', action: call('qvMyBuildsOpen') })}
      ${button('Close', { kind: 'quiet', action: call('closeModal') })}
      ${button('📋 Copy to Clipboard', { id: 'copyCodeBtn', action: call('copyCode') })}
      ${button('⬇️ Download .mq5', { id: 'dlMq5Btn', action: call('downloadMQ5') })}
      ${button('🔨 Build .ex5 (Compiled)', { id: 'buildEx5Btn', kind: 'primary', action: call('buildEX5') })}`,
  });
