import { type Html, html, raw } from './html';

/** Line drawings on a grid of 16. */
const DRAWINGS = {
  menu: 'M2.5 4.5h11M2.5 8h11M2.5 11.5h11',
  home: 'M2.5 7.5 8 3l5.5 4.5M4 6.5V13h8V6.5',
  build: 'M3 4h6M12 4h1M3 8h1M7 8h6M3 12h5M11 12h2M10.5 2.5v3M5.5 6.5v3M9.5 10.5v3',
  engine: 'M5 5h6v6H5zM6.5 2.5V5M9.5 2.5V5M6.5 11v2.5M9.5 11v2.5M2.5 6.5H5M2.5 9.5H5M11 6.5h2.5M11 9.5h2.5',
  analyse: 'M2.5 13.5h11M3 10.5l3-3.5 2.5 2L13 3.5',
  settings:
    'M8 5.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5zM8 2v1.5M8 12.5V14M2 8h1.5M12.5 8H14M3.8 3.8l1 1M11.2 11.2l1 1M12.2 3.8l-1 1M4.8 11.2l-1 1',
  play: 'M5 3.5v9l7.5-4.5z',
  theme: 'M8 2.5a5.5 5.5 0 1 0 0 11zM8 2.5a5.5 5.5 0 0 1 0 11',
  shield: 'M8 2l5 1.8v3.7c0 3-2 5.3-5 6.5-3-1.2-5-3.5-5-6.5V3.8zM8 5.5V8.5M8 10.5v.2',
  flow: 'M2.5 3h4v3h-4zM9.5 10h4v3h-4zM4.5 6v5.5h5',
};

export type IconName = keyof typeof DRAWINGS;

export const icon = (name: IconName): Html =>
  html`<svg class="icon" viewBox="0 0 16 16" aria-hidden="true"><path d="${raw(DRAWINGS[name])}"/></svg>`;
