/** Choosing an engine: which card shows, and who follows. */
import { all, byId, setMarkup } from '../base/dom';
import { type Hookable, hookable } from '../base/hookable';
import { html } from '../base/html';
import { enginePage } from './controls';
import { STYLES, type Style } from './engine_styles';

declare global {
  interface PageNames {
    /** The chosen engine; unset until the page has settled. */
    __itTradingStyle: Style | undefined;
    /** The page's layout: one for all engines. */
    __itStyle: 'v3';
    /** The one way to choose an engine. Changes no control's value. */
    itSetStyle: Hookable<(style: string) => void>;
    itEngBanner: (style: string) => void;
    itStyleApply: (style: string) => void;
  }
}

export const styleSelect = (): HTMLSelectElement | null => byId<HTMLSelectElement>('itStyleSel');

function itSetStyle(asked: string): void {
  // v2 is retired; old callers may still ask for it.
  const style = (asked === 'v2' ? 'v3' : asked) as Style;
  window.__itTradingStyle = style;
  setLayout();
  try {
    window.itEngBanner(style);
  } catch (error) {
    console.warn('[it_config] banner failed', error);
  }
  window.itStyleApply(style);
}

export function setLayout(): void {
  window.__itStyle = 'v3';
  const page = enginePage();
  if (page) page.dataset.itStyle = 'v3';
}

function itEngBanner(style: string): void {
  const banner = byId('itV3Banner');
  if (!banner) return;
  const option = [...(styleSelect()?.options ?? [])].find(({ value }) => value === style);
  const name = option?.text.trim() ?? `Engine ${style}`;
  const perStrategy = STYLES.some((row) => row.style === style && row.portfolio);
  setMarkup(
    banner,
    html`<strong>${name} is XAUUSD-validated.</strong><span> Other symbols: experimental — unvalidated. Magic number: assigned automatically per build${perStrategy ? ' — one per strategy.' : '.'}</span>`,
  );
  banner.hidden = false;
}

function itStyleApply(style: string): void {
  const page = enginePage();
  if (page) for (const card of all('[data-it-card2]', page)) card.hidden = card.dataset.itCard2 !== style;
  (window as unknown as Record<string, (() => void) | undefined>)[`${style}Recalc`]?.();
  const lab = byId<HTMLSelectElement>('pyeEngine');
  if (lab) lab.value = style === 'v6p' ? 'v6' : style;
}

export const wireStyle = (): void =>
  styleSelect()?.addEventListener('change', ({ target }) => window.itSetStyle((target as HTMLSelectElement).value));

/** Every start begins with the engine that the document selects. */
export function settleStyle(): void {
  try {
    window.itSetStyle(styleSelect()?.value || window.__itTradingStyle || 'v3');
  } catch (error) {
    console.warn('[it_config] no engine could be chosen at the start', error);
  }
}

export const styleNames = { itSetStyle: hookable(itSetStyle), itEngBanner, itStyleApply };
