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

export function clearPlaces(...ids: string[]): void {
  for (const id of ids) fill(id, html``);
}
