import { type Html, html } from './html';

/** Replaces what an element holds. This file is the only place where text becomes elements. */
export function setMarkup(element: Element, markup: Html): void {
  element.innerHTML = markup.text;
}

/** The one element that a piece of markup describes, not yet in the page. */
export function element<T extends HTMLElement = HTMLElement>(markup: Html): T {
  const template = document.createElement('template');
  template.innerHTML = markup.text;
  // A template's document is inert: a link of it, for example, could not be clicked.
  return document.adoptNode(template.content.firstElementChild as T);
}

export const byId = <T extends HTMLElement = HTMLElement>(id: string): T | null =>
  document.getElementById(id) as T | null;

export const all = <T extends HTMLElement = HTMLElement>(selector: string, within: ParentNode = document): T[] => [
  ...within.querySelectorAll<T>(selector),
];

/** Replaces what the element with this id holds, if the page has one. */
export function fill(id: string, markup: Html): void {
  const place = byId(id);
  if (place) setMarkup(place, markup);
}

/** Fills a place whose own buttons draw it anew: who presses them by keyboard stays on the like of the pressed one. */
export function refill(id: string, markup: Html): void {
  const buttons = () => all<HTMLButtonElement>(`#${id} button:enabled`);
  const pressed = buttons().find((button) => button === document.activeElement);
  const alike = () => buttons().filter((button) => nameOf(button) === nameOf(pressed!));
  const at = pressed && alike().indexOf(pressed);
  fill(id, markup);
  if (at === undefined) return;
  const left = alike();
  (left[at] ?? left.at(-1) ?? buttons().find(({ ariaCurrent }) => ariaCurrent))?.focus();
}

const nameOf = ({ ariaLabel, textContent }: Element): string | null => ariaLabel ?? textContent;

export function clearPlaces(...ids: string[]): void {
  for (const id of ids) fill(id, html``);
}
