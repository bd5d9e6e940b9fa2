import { byId } from '../../base/dom';
import { FORMS, headingOf } from '../../strategy/places';
import { SECTIONS, type Values, valuesOf } from './apply';

/** The settings that a document leaves as they are, by page: "Indicators: MACD, Stochastic", or a page as a whole. */
export function notIn(document: Values): string[] {
  const settings = SECTIONS.flatMap(([name, keys]) => {
    const values = valuesOf(document, name);
    return keys.flatMap(({ key, control, rows }) => {
      const id = rows ?? control;
      const place = id && (byId(id) ?? window.document.querySelector(`[name="${id}"]`));
      return place ? { place, missing: !(key in values) } : [];
    });
  });
  return FORMS.flatMap(({ id, item }) => {
    const own = settings.filter(({ place }) => place.closest(`#${id}`));
    const missing = own.filter((setting) => setting.missing);
    if (!missing.length) return [];
    const headings = new Set(missing.map(({ place }) => headingOf(place)));
    return missing.length === own.length ? item! : `${item}: ${[...headings].join(', ')}`;
  });
}
