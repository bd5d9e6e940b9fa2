import { call } from '../../base/call';
import { button, dropZone, textarea } from '../../base/components';
import { type Html, html } from '../../base/html';

/** One line above the Live Monitor; it opens for its text and for pasted lines. */
export const logFilesBar = (): Html =>
  html`<div class="log-files">
    <details>
      <summary>Intelligence Logs <span class="aside">— what the engine decided, in its own words</span></summary>
      <p>A backtest report holds only the trades that happened. The engine’s log holds the rest: the signals its gates refused, the pauses and halts, the rejects, and why a stretch went quiet. Drop the log file MetaTrader writes, or paste lines copied from the Experts or Journal tab.</p>
      <p class="log-note">Live chart: MQL5 › Logs › YYYYMMDD.log · Strategy Tester: Tester › logs › YYYYMMDD.log (or an agent’s Tester › Agent-… › logs) — both inside File › Open Data Folder</p>
      <div class="log-paste">${textarea({
        id: 'ilg-paste',
        rows: 3,
        'aria-label': 'Copied lines',
        placeholder: '…or select lines in the Experts / Journal tab, Copy, and paste them here',
      })}${button('Read lines', { action: call('ILG.readPasted') })}</div>
    </details>
    <p id="ilg-empty" role="status">Nothing loaded yet.</p>
    ${button('Clear', { id: 'ilg-clear', small: true, hidden: true, action: call('ILG.clear') })}
    ${dropZone({
      id: 'ilg-drop',
      inputId: 'ilg-file',
      title: 'Drop a .log file or the engine’s decision .csv here, or',
      choose: 'Choose a log file…',
      accept: '.log,.txt,.csv',
      multiple: true,
    })}
  </div>`;
