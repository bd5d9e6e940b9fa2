import { controlsIn, enginePage, setValue, startValue } from './controls';
import { drawFiguresAfter } from './figures';

declare global {
  interface PageNames {
    /** Brings the cards of all engines back to their start values. EA name and chosen engine stay. */
    resetEngineConfig: () => void;
  }
}

export function resetEngineConfig(): void {
  const controls = controlsIn(enginePage());
  if (controls.every((control) => startValue(control) === undefined)) {
    window.toast('Engine defaults snapshot missing - relaunch the app to restore defaults.', 'rd');
    return;
  }
  drawFiguresAfter(() => {
    for (const control of controls) {
      const start = startValue(control);
      if (start !== undefined) setValue(control, start);
    }
  });
}
