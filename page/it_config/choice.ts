/** Choosing an engine: which card shows, and who follows. */
import { nameEngine } from '../app_shell/crumbs';
import { all, byId, setMarkup } from '../base/dom';
import { type Hookable, hookable } from '../base/hookable';
import { html } from '../base/html';
import { enginePage } from './controls';
import { STYLES, type Style, styleRow } from './engine_styles';
import { drawFigures } from './figures';

declare global {
  interface PageNames {
    /** The chosen engine; unset until the page has settled. */
    __itTradingStyle: Style | undefined;
    /** The one way to choose an engine. Changes no control's value. */
    itSetStyle: Hookable<(style: string) => void>;
  }
}

export const styleSelect = (): HTMLSelectElement | null => byId<HTMLSelectElement>('itStyleSel');

function showBanner(style: Style): void {
  const banner = byId('itV3Banner');
  if (!banner) return;
  const { name, portfolio } = styleRow(style);
  setMarkup(
    banner,
    html`<strong>${name} is XAUUSD-validated.</strong><span> Other symbols: experimental — unvalidated. Magic number: assigned automatically per build${portfolio ? ' — one per strategy.' : '.'}</span>`,
  );
  banner.hidden = false;
}

/**
 * Until a section is laid out its height is a guess, and the scroll bar would jump when it comes into view. So the
 * sections follow one by one as soon as there is time.
 */
function layOutSoon(card: HTMLElement): void {
  const sections = all('.eng-sections > .card', card);
  for (const section of sections) section.style.contentVisibility = '';
  const next = () => {
    const section = sections.shift();
    if (!section || card.hidden) return;
    section.style.contentVisibility = 'visible';
    requestIdleCallback(next);
  };
  requestIdleCallback(next);
}

function showCard(style: Style): void {
  for (const card of all('[data-it-card2]', enginePage() ?? document)) {
    card.hidden = card.dataset.itCard2 !== style;
    if (!card.hidden) layOutSoon(card);
  }
  drawFigures(style);
}

export const itSetStyle = hookable((asked: string): void => {
  // v2 is retired, and others are unknown; old callers may still ask for them.
  const style = STYLES.find((row) => row.style === asked)?.style ?? 'v3';
  window.__itTradingStyle = style;
  nameEngine(styleRow(style).name);
  showBanner(style);
  showCard(style);
});

/** Every start begins with the engine that the document selects. */
export function settleStyle(): void {
  const select = styleSelect();
  select?.addEventListener('change', () => itSetStyle(select.value));
  itSetStyle(select?.value ?? '');
}
