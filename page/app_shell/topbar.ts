import { PRODUCT } from '../../bridge/product';
import { call } from '../base/call';
import { button, switchButton } from '../base/components';
import { type Html, html } from '../base/html';
import { icon } from '../base/icons';

interface TopButton {
  label: string;
  run: Html;
  id?: string;
  /** Id of the dot that tells how things stand; hidden until its feature shows it. */
  dot?: string;
  title?: string;
  /** The first of a group, behind a line. */
  apart?: true;
}

const BUTTONS: TopButton[] = [
  { label: 'Reset', run: call('resetAllConfig'), apart: true },
  {
    label: 'Import',
    run: call('importConfig'),
    title: 'Fills the Custom Build forms from a saved file. What the file does not hold keeps its present value.',
  },
  {
    label: 'Export',
    run: call('exportConfig'),
    title: 'Saves the Custom Build forms as a file',
  },
  {
    label: 'Guides',
    run: call('qvOpenGuides', 'ginstall'),
    id: 'guidesTopbarBtn',
    apart: true,
    title: 'Engine Installation Guide, App User Guide and Run 24/7 Guide',
  },
  { label: 'Manual', run: call('helpOpenPage'), id: 'helpTopbarBtn', title: 'The User Manual: how each feature works' },
  {
    label: 'Run 24/7',
    run: call('seatOpen'),
    id: 'seatTopbarBtn',
    apart: true,
    dot: 'seatTopDot',
    title: 'Your engines trading day and night on our server, with your own broker account. Your computer can be off.',
  },
  {
    label: 'Intelligence Logs',
    run: call('ilgTopOpen'),
    id: 'ilgTopbarBtn',
    dot: 'ilgTopDot',
    title: 'See what your engines are doing right now, and why.',
  },
  {
    label: 'Zud Or',
    run: call('askMeOpen'),
    id: 'askTopbarBtn',
    apart: true,
    title: "Something not working, or a message you don't understand?",
  },
];

export const topbar = (): Html => html`<header class="topbar">
  <div class="topbar-start">
    ${button(icon('menu'), { kind: 'quiet', class: 'icon', id: 'hmBurger', title: 'Menu', 'aria-label': 'Menu', action: call('hmDrawer', true) })}
    <button type="button" class="logo" id="tbLogo" title="Home" aria-label="Home"><img src="assets/icon.svg" alt=""></button>
    <div class="title-lines"><span id="tb-title"></span><span>${PRODUCT.name} / <span id="tb-sub"></span></span></div>
  </div>
  <div class="topbar-actions">
    ${icon('theme')}${switchButton({ label: 'Dark mode', id: 'tbThemeSw', title: 'Dark / Light mode', action: call('toggleTheme') })}
    ${BUTTONS.map(({ label, run, id, dot, title, apart }) =>
      button(html`${dot && html`<span class="dot" id="${dot}" hidden></span>`}${label}`, {
        kind: 'quiet',
        class: apart && 'apart',
        action: run,
        id,
        title,
      }),
    )}
  </div>
</header>`;
