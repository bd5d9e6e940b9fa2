/**
 * Python and prices come by themselves. On a small server they take half a gigabyte and a core from the terminals, and a
 * page that has died of it would die again. So they wait until the user opens the window, or uses the Lab.
 */
import { pyeDataInit } from './price_data/data_folder';
import { startByItself, startWhenIdle } from './start';

export let hasCome = false;

/** The answer waits for the prices. */
async function come(startPython: () => void): Promise<void> {
  if (hasCome) return;
  hasCome = true;
  startPython();
  await pyeDataInit(false);
}

export async function comeForUser(): Promise<void> {
  await window.qvComputer?.openedByUser();
  await come(startWhenIdle);
}

/** Whoever uses the Lab has no time for the page's idle moments. */
export const comeForLab = (): Promise<void> => come(startByItself);
