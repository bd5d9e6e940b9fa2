import { PRODUCT } from '../../bridge/product';
import { PAGES, START_PAGE } from '../../page/app_shell/pages';
import type { Markup } from '../../page/base/feature';
import { html, raw } from '../../page/base/html';
import { printFrame } from './frame';

const contentPolicy = () =>
  Object.entries({
    'default-src': "'self' file:",
    'script-src': "'self' file: 'unsafe-inline' 'unsafe-eval' 'wasm-unsafe-eval'",
    'style-src': "'self' file: 'unsafe-inline'",
    'img-src': "'self' file: data: blob:",
    'font-src': "'self' file: data:",
    'connect-src': `'self' file: data: blob: ${PRODUCT.buildService}`,
    'worker-src': "'self' file: blob:",
    'child-src': "'self' file: blob:",
    'media-src': "'self' file:",
    'object-src': "'none'",
    'frame-src': "'none'",
    'form-action': "'none'",
    'base-uri': "'none'",
  })
    .map(([kind, from]) => `${kind} ${from}`)
    .join('; ');

/** Sets the theme before the first paint, so that a dark start never flashes light. */
const themeScript = raw(`<script>
  let theme;
  try { theme = localStorage.getItem('ulvr_theme'); } catch {}
  document.documentElement.dataset.theme = theme || 'light';
</script>`);

const notBuilt = html`<p class="empty">This page is not built yet.</p>`;

/** The one document: every page in the order of the page table, then dialogs and overlays. */
export function printDocument(markup: Markup[]): string {
  const pages = PAGES.map(({ id }) => {
    const writer = markup.map(({ pages }) => pages?.[id]).find(Boolean);
    const name = id === START_PAGE ? 'ps active' : 'ps';
    return html`<div class="${name}" id="${id}">${writer ? writer() : notBuilt}</div>\n`;
  });
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${contentPolicy()}">
<meta name="viewport" content="width=device-width">
<title>${PRODUCT.name} ${PRODUCT.pageVersion}</title>
<link rel="icon" href="assets/icon.png">
${themeScript}
<link rel="stylesheet" href="page.css">
</head>
<body>
${printFrame({ pages, layers: markup.flatMap(({ layers }) => layers?.() ?? []) })}
<script src="page.js"></script>
</body>
</html>
`.text;
}
