import { type Control, controlsIn, enginePage, hasDefaults, isSwitch, nameOf, setSwitch } from './controls';
import { drawFiguresAfter } from './figures';

declare global {
  interface PageNames {
    /** Brings the cards of all engines back to their start values. EA name and chosen engine stay. */
    resetEngineConfig: () => void;
  }
}

function restore(control: Control): void {
  const start = window.engSnapDef(control, nameOf(control));
  if (start === undefined) return;
  if (isSwitch(control)) {
    setSwitch(control, start === 'true');
    return;
  }
  control.value = start;
  // As if typed, also where nothing changed: whoever follows the fields refreshes after a change of a switch alone.
  for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
}

function resetEngineConfig(): void {
  if (!hasDefaults()) {
    window.toast('Engine defaults snapshot missing - relaunch the app to restore defaults.', 'rd');
    return;
  }
  drawFiguresAfter(() => {
    for (const control of controlsIn(enginePage())) restore(control);
  });
}

export const resetNames = { resetEngineConfig };
