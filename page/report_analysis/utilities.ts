import { byId, setMarkup } from '../base/dom';
import { type Html, html } from '../base/html';

/** Sets a property of an element that may not be on the page. */
export function _safeSet(id: string, property: string, value: unknown): void {
  const element = byId(id);
  if (element) Object.assign(element, { [property]: value });
}

export function _safeStyle(id: string, property: string, value: string): void {
  const element = byId(id);
  if (element) Object.assign(element.style, { [property]: value });
}

export function fill(id: string, markup: Html): void {
  const place = byId(id);
  if (place) setMarkup(place, markup);
}

export function clearPlaces(...ids: string[]): void {
  for (const id of ids) fill(id, html``);
}
