import { keepCopy } from '../base/unsaved_copy';
import { resetForms } from '../custom_build/config/reset';
import {
  type Control,
  cardOf,
  controlsIn,
  findControl,
  isChanged,
  isEmptied,
  nameOf,
  setValue,
  valueText,
} from './controls';
import type { Style } from './engine_styles';
import { drawFiguresAfter } from './figures';
import { unsavedEngines } from './unsaved_cards';

/** What the trader has changed on a card, by input name. */
const changesOn = (style: Style): Record<string, string> =>
  Object.fromEntries(
    controlsIn(cardOf(style))
      .filter(isChanged)
      .map((control) => [nameOf(control), isEmptied(control) ? '' : valueText(control)]),
  );

/** A list would show nothing for a choice that a newer version has dropped, and its preset would say 0. */
const offers = (control: Control, value: string): boolean =>
  !(control instanceof HTMLSelectElement) || [...control.options].some((option) => option.value === value);

function changesOnCards(): Record<string, Record<string, string>> | false {
  const engines = unsavedEngines();
  return engines.length > 0 && Object.fromEntries(engines.map(({ style }) => [style, changesOn(style)]));
}

/** Brings changed cards back after a crash, unless a preset file or a build holds their values. */
export function keepUnsavedCards(): void {
  const keep = keepCopy('qv_unsaved_cards_v1', changesOnCards, (cards) =>
    drawFiguresAfter(() => {
      for (const [style, changes] of Object.entries(cards))
        for (const [name, value] of Object.entries(changes)) {
          // A newer version may have no such input.
          const control = findControl(style as Style, name);
          if (control && offers(control, value)) setValue(control, value);
        }
    }),
  );
  resetForms.after('unsaved cards', keep);
}
