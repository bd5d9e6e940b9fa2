import { keepCopy } from '../base/unsaved_copy';
import { resetForms } from '../custom_build/config/reset';
import { cardOf, controlsIn, findControl, isChanged, isEmptied, nameOf, setValue, valueText } from './controls';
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
          if (control) setValue(control, value);
        }
    }),
  );
  resetForms.after('unsaved cards', keep);
}
