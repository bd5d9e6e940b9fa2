import { call } from '../../page/app_shell/call';
import { button } from '../../page/app_shell/components';
import { type Html, html } from '../../page/app_shell/html';
import { PAGES, type PageRow } from '../../page/app_shell/pages';
import { PRODUCT } from '../../page/app_shell/product';

export interface Frame {
  pages: Html[];
  layers: Html[];
}

const rows: readonly PageRow[] = PAGES;

function sidebarGroup(group: 'generator' | 'analyser', title: string): Html {
  const items = rows.filter((row) => row.sidebar === group);
  const headings = [...new Set(items.map((row) => row.heading))];
  return html`<div class="sidebar-group" data-group="${group}"><p class="sidebar-title">${title}</p>${headings.map(
    (heading) =>
      html`<p class="sidebar-heading">${heading}</p>${items
        .filter((row) => row.heading === heading)
        .map(
          ({ id, item }) =>
            html`<button type="button" class="ni" data-page="${id}"${call('showPage', id)}>${item}</button>`,
        )}`,
  )}</div>`;
}

const topbar = (): Html => html`<header class="topbar">
  <div class="topbar-start"><span id="tb-title" hidden></span><span id="tb-sub" hidden></span></div>
  <div class="topbar-actions">${button('Theme', { kind: 'quiet', small: true, action: call('toggleTheme') })}</div>
</header>`;

/** What stands around the pages. */
export const printFrame = ({ pages, layers }: Frame): Html => html`
${topbar()}
<div class="body">
<nav class="sidebar" id="sidebar" aria-label="Pages">${sidebarGroup('generator', 'Builds')}${sidebarGroup('analyser', 'Validates')}
<p class="sidebar-foot">v${PRODUCT.version}</p></nav>
<main class="sections" id="sections">
${pages}
</main>
</div>
${layers}
<div class="toast" id="toast" role="status" data-above></div>`;
