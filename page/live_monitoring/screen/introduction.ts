/** What the screen is for, told until it has been closed once. */
import { call } from '../../base/call';
import { button, dialog } from '../../base/components';
import { hideDialog, showDialog } from '../../base/dialog';
import { type Html, html } from '../../base/html';
import { readText, writeText } from '../../base/storage';

const SEEN = 'qv_ilg_intro_seen_v1';

const PARTS = [
  [
    'What it shows',
    'Every signal, refused entry, order, stop move and exit of your running engines, as it happens. Problems appear as alerts in plain words, each with the one thing to do.',
  ],
  [
    'When to use it',
    'To check that an engine is working, to see why it traded or stayed out, or when an alert arrives. The dot on the button is green while your terminals are watched, amber when there is a warning and red when something needs you now.',
  ],
  [
    'What it needs',
    'An engine installed on this computer, with its MetaTrader 5 terminal ticked under Live Monitor. If “Stopped” stands there, press Start. With “Watch when the App opens” ticked it then runs by itself.',
  ],
  [
    'Also here',
    'At the top of the screen you can drop a MetaTrader 5 log file to read a backtest the same way. For a line you do not understand, press Zud Or on that line.',
  ],
];

export const introduction = (): Html =>
  dialog({
    id: 'ilg-intro',
    title: 'Intelligence Logs',
    body: html`<p>See what your engines are doing right now, and why.</p>
      <dl class="live-intro">${PARTS.map(([heading, text]) => html`<dt>${heading}</dt><dd>${text}</dd>`)}</dl>`,
    footer: button('Got it', { kind: 'primary', action: call('LIVE.closeIntro') }),
  });

export const openIntro = (): void => showDialog('ilg-intro', closeIntro);

export function closeIntro(): void {
  writeText(SEEN, '1');
  hideDialog('ilg-intro');
}

export function openIntroOnce(): void {
  if (readText(SEEN) !== '1') openIntro();
}
