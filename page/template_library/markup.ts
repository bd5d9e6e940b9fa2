import type { Markup } from '../app_shell/pages';
import { call } from '../base/call';
import { badge, button, card, field, input, pills, type Tone } from '../base/components';
import { type Html, html } from '../base/html';
import { tipOf } from '../tips';
import { boxesFor, whyNotIn } from './boxes';
import type { Snippet, SnippetCategory } from './snippets';

const CATEGORIES: [key: SnippetCategory | 'all', label: string][] = [
  ['all', 'All'],
  ['exit', 'Exit Logic'],
  ['entry', 'Entry Filters'],
  ['tpsl', 'TP/SL Control'],
  ['time', 'Time-Based'],
  ['profit', 'Profit Mgmt'],
  ['indicator', 'Indicator Checks'],
];
const TONES: Record<SnippetCategory, Tone> = {
  exit: 'red',
  entry: 'green',
  tpsl: 'amber',
  time: 'blue',
  profit: 'violet',
  indicator: 'pink',
};

export const snippetCard = ({ id, title, category, description, tags }: Snippet): Html =>
  html`<button type="button" class="snippet"${call('tplShow', id)}>
    <span class="snippet-head"><strong>${title}</strong>${badge(category, TONES[category])}</span>
    <span class="snippet-about">${description}</span>
    <span class="snippet-tags">${tags.map((tag) => badge(tag))}</span>
  </button>`;

/** The boxes for a trader's own code: the button's words, the box, and the page that holds it. */
export const TARGETS = [
  ['→ BUY Entry', 'buyEntryManual', 'page-entry'],
  ['→ SELL Entry', 'sellEntryManual', 'page-entry'],
  ['→ BUY Exit', 'buyExitManual', 'page-exit'],
  ['→ SELL Exit', 'sellExitManual', 'page-exit'],
  ['→ Pre-Trade Check', 'manualPreTrade', 'page-manual'],
  ['→ Global Vars', 'manualGlobalVars', 'page-manual'],
] as const;

/** A button for each box. The boxes in which the snippet works stand out, and the other buttons' tooltips name them. */
export function printTargets({ code }: Snippet): Html {
  const fitting = boxesFor(code);
  const places = TARGETS.filter(([, box]) => fitting.includes(box)).map(([label]) => label.replace('→ ', ''));
  return html`${TARGETS.map(([label, box]) =>
    button(label, {
      small: true,
      action: call('tplInsert', box),
      ...(fitting.includes(box)
        ? { kind: 'outline' }
        : {
            kind: 'quiet',
            class: 'muted',
            title: `${whyNotIn(box, code)} It works in: ${places.join(', ')}`,
          }),
    }),
  )}`;
}

const page = (): Html => html`
${card({
  title: 'MQL5 Code Template Library',
  actions: badge('50+ Templates', 'blue'),
  note: 'Browse by category or search by keyword, and click a template to view its code. Insert it into a manual-logic field of your build, or copy it for MetaEditor.',
  body: '',
})}
${card({
  title: 'Search & Filter',
  body: html`<div class="snippet-search">
    ${field({ for: 'tplSearchBox', label: 'Search Templates', tip: tipOf('tplSearchBox'), control: input({ type: 'search', id: 'tplSearchBox', placeholder: 'Search: profit, exit, MACD, stop loss, time...' }) })}
    ${pills(
      'Category',
      CATEGORIES.map(([key, label]) => ({ label, value: key, on: key === 'all', action: call('tplFilter', key) })),
    )}
  </div>`,
})}
<div class="snippets" id="tplGrid"></div>
${card({
  id: 'tplCodePanel',
  hidden: true,
  title: html`<span id="tplCodeTitle"></span>`,
  actions: html`${button('📋 Copy', { small: true, action: call('tplCopyCode') })}${button('✕ Close', { small: true, kind: 'quiet', action: call('tplClose') })}`,
  body: html`<div class="snippet-targets"><span>Insert into RO Dadevezad Manual Logic field:</span><span id="tplTargets"></span></div>
    <pre class="snippet-code" id="tplCode" tabindex="0"></pre>`,
})}`;

export const templateLibraryMarkup: Markup = { pages: { 'page-templates': page } };
