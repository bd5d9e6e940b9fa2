/**
 * Python and prices come by themselves. On a small server they take half a gigabyte and a core from the terminals, and a
 * page that has died of it would die again. So they wait until the user opens the window, or the Lab.
 */
import { pyeDataInit } from './price_data/data_folder';
import { startByItself, startWhenIdle } from './start';

let hasCome = false;

function come(startPython: () => void): void {
  if (hasCome) return;
  hasCome = true;
  startPython();
  void pyeDataInit(false);
}

export async function comeForUser(): Promise<void> {
  await window.qvComputer?.openedByUser();
  come(startWhenIdle);
}

/** Whoever opens the Lab has no time for the page's idle moments. */
export const comeForLab = (): void => come(startByItself);
