/** Tiles that stand in for the engine picker. The picker stays the one source of the choice. */
import { all, element } from '../base/dom';
import { attributes, type Html, html } from '../base/html';
import { itSetStyle, styleSelect } from './choice';
import { STYLES } from './engine_styles';

function printTile({ style, name: label }: (typeof STYLES)[number]): Html {
  const [, name, version] = label.match(/^(.*?)\s*\((v\d+)\)$/) ?? [];
  return html`<button type="button" role="radio" class="eng-tile" title="${label}"${attributes({ 'data-value': style })}>
    <span class="eng-tile-name">${name ?? label}</span><span class="eng-tile-caption">${version && `Engine ${version}`}</span></button>`;
}

export function buildTiles(): void {
  const select = styleSelect();
  if (!select) return;
  const group = element(
    html`<div class="eng-tiles" role="radiogroup" aria-label="Engine">${STYLES.map(printTile)}</div>`,
  );
  const tiles = all<HTMLButtonElement>('.eng-tile', group);

  function choose(tile: HTMLButtonElement): void {
    if (tile.classList.contains('on')) return;
    select!.value = tile.dataset.value!;
    select!.dispatchEvent(new Event('change', { bubbles: true }));
  }

  group.addEventListener('click', (event) => {
    const tile = (event.target as Element).closest<HTMLButtonElement>('.eng-tile');
    if (tile) choose(tile);
  });
  group.addEventListener('keydown', (event) => {
    const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
    const at = tiles.indexOf(event.target as HTMLButtonElement);
    if (!step || at < 0) return;
    event.preventDefault();
    const next = tiles[(at + step + tiles.length) % tiles.length]!;
    next.focus();
    choose(next);
  });

  select.after(group);
  select.hidden = true;
  itSetStyle.after('engine tiles', () => {
    for (const tile of tiles) {
      const on = tile.dataset.value === window.__itTradingStyle;
      tile.classList.toggle('on', on);
      tile.setAttribute('aria-checked', String(on));
      tile.tabIndex = on ? 0 : -1;
    }
  });
}
