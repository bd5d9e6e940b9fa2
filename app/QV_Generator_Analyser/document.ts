import { PRODUCT } from '../../bridge/product';
import type { Markup, PageRow } from '../../page/app_shell/pages';
import { PAGES, START_PAGE } from '../../page/app_shell/pages';
import { type Html, html, raw, type Value } from '../../page/base/html';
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

/** Every element id has one writer: of two, the page would find only the first. */
function claimIds(owners: Map<string, string>, owner: string, markup: string): void {
  for (const [, id] of markup.matchAll(/ id="([^"]+)"/g)) {
    const other = owners.get(id!);
    if (other) throw new Error(`#${id} has two writers: ${other} and ${owner}`);
    owners.set(id!, owner);
  }
}

const printPage = ({ id, title, item, name = title ?? item }: PageRow, body: Value): Html =>
  html`<div class="${id === START_PAGE ? 'ps active' : 'ps'}" id="${id}" role="region" aria-label="${name}">${body}</div>\n`;

/** Data that the page reads from the element with this id. No text in it can end the element. */
const printData = ([id, value]: [string, unknown]): Html =>
  html`<script type="application/json" id="${id}">${raw(JSON.stringify(value).replaceAll('<', '\\u003c'))}</script>\n`;

/**
 * The one document: every page in the order of the page table, then dialogs and overlays. `features` by folder,
 * `data` by the id of its element.
 */
export function printDocument(features: Record<string, Markup>, data: Record<string, unknown> = {}): string {
  const owners = new Map<string, string>();
  const written = new Map<string, Html | undefined>();
  const layers: Html[] = [];
  claimIds(owners, 'the frame', printFrame({ pages: [], layers: [] }).text);
  for (const [feature, markup] of Object.entries(features)) {
    for (const [id, print] of Object.entries(markup.pages ?? {})) {
      const page = print?.();
      claimIds(owners, feature, `${page?.text} id="${id}"`);
      written.set(id, page);
    }
    const layer = markup.layers?.() ?? html``;
    claimIds(owners, feature, layer.text);
    layers.push(layer);
  }
  const pages = PAGES.map((row) => {
    if (!written.has(row.id)) throw new Error(`#${row.id} has no writer`);
    return printPage(row, written.get(row.id));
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
${printFrame({ pages, layers })}
${Object.entries(data).map(printData)}<script src="page.js"></script>
<script src="manuals.js" async></script>
</body>
</html>
`.text;
}
