import { setSwitch } from '../base/dom';
import { type Control, controlsIn, enginePage, isSwitch, startValue } from './controls';
import { drawFiguresAfter } from './figures';

declare global {
  interface PageNames {
    /** Brings the cards of all engines back to their start values. EA name and chosen engine stay. */
    resetEngineConfig: () => void;
  }
}

function restore(control: Control): void {
  const start = startValue(control);
  if (start === undefined) return;
  if (isSwitch(control)) {
    setSwitch(control, start === 'true');
    return;
  }
  control.value = start;
  // Sends the events of typing even when the value stays equal. Switches send none, so these tell the page of them too.
  for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
}

export function resetEngineConfig(): void {
  const controls = controlsIn(enginePage());
  if (controls.every((control) => startValue(control) === undefined)) {
    window.toast('Engine defaults snapshot missing - relaunch the app to restore defaults.', 'rd');
    return;
  }
  drawFiguresAfter(() => {
    for (const control of controls) restore(control);
  });
}
