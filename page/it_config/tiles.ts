/** Tiles that stand in for the engine picker. The picker stays the one source of the choice. */
import { all, element, setMarkup } from '../base/dom';
import { attributes, type Html, html } from '../base/html';
import { styleSelect } from './choice';

interface Offer {
  value: string;
  label: string;
}

const offers = (select: HTMLSelectElement): Offer[] =>
  [...select.options]
    .filter((option) => !option.disabled && !option.hidden)
    .map(({ value, text }) => ({ value, label: text.trim() }));

function printTile({ value, label }: Offer): Html {
  const [, name, version] = label.match(/^(.*?)\s*\((v\d+)\)$/) ?? [];
  return html`<button type="button" role="radio" class="eng-tile" title="${label}"${attributes({ 'data-value': value })}>
    <span class="eng-tile-name">${name ?? label}</span><span class="eng-tile-caption">${version && `Engine ${version}`}</span></button>`;
}

export function buildTiles(): void {
  const select = styleSelect();
  if (!select || select.nextElementSibling?.matches('.eng-tiles')) return;
  const group = element(html`<div class="eng-tiles" role="radiogroup" aria-label="Engine"></div>`);
  let built = '';

  const tiles = () => all<HTMLButtonElement>('.eng-tile', group);

  /** Draws the tiles only when the picker offers something else than before: a redraw would lose the focus. */
  function sync(): void {
    const offered = offers(select!);
    const key = JSON.stringify(offered);
    if (key !== built) {
      built = key;
      setMarkup(group, html`${offered.map(printTile)}`);
    }
    const current = window.__itTradingStyle || select!.value || 'v3';
    for (const tile of tiles()) {
      const on = tile.dataset.value === current;
      tile.classList.toggle('on', on);
      tile.setAttribute('aria-checked', String(on));
      tile.tabIndex = on ? 0 : -1;
    }
  }

  function choose(tile: HTMLButtonElement): void {
    if (tile.classList.contains('on')) return;
    select!.value = tile.dataset.value!;
    select!.dispatchEvent(new Event('change', { bubbles: true }));
    sync();
  }

  group.addEventListener('click', (event) => {
    const tile = (event.target as Element).closest<HTMLButtonElement>('.eng-tile');
    if (tile) choose(tile);
  });
  group.addEventListener('keydown', (event) => {
    const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
    const row = tiles();
    const at = row.indexOf(event.target as HTMLButtonElement);
    if (!step || at < 0) return;
    event.preventDefault();
    const next = row[(at + step + row.length) % row.length]!;
    next.focus();
    choose(next);
  });

  select.after(group);
  select.hidden = true;
  select.addEventListener('change', sync);
  window.itSetStyle.after('engine tiles', sync);
  sync();
  setInterval(sync, 1500);
}
