import { byId } from './dom';
import type { Feature } from './feature';
import { publish } from './publish';

declare global {
  interface PageNames {
    /** Shows a message for 3 seconds: "gr" success, "yl" warning, "rd" error. */
    showToast: (message: string, type?: string) => void;
    /** Shows a message of the Analyser or the engine settings for 3.2 seconds. */
    toast: (message: string, type?: string) => void;
  }
}

let hiding: ReturnType<typeof setTimeout> | undefined;

function show(message: string, type: string, time: number): void {
  const box = byId('toast');
  if (!box) return;
  box.textContent = message;
  box.className = `toast show ${type}`;
  // Without this, the timer of an earlier message would hide the new one too soon.
  clearTimeout(hiding);
  hiding = setTimeout(() => box.classList.remove('show'), time);
}

let reading: ReturnType<typeof setTimeout> | undefined;

/**
 * Shows what a trader has to read, such as how a number was taken: beside the toast, and for longer. The click that ends
 * the typing of that number may start a build with it, which shows a toast or a dialog of its own.
 */
export function showLastingToast(message: string): void {
  const box = byId('reading')!;
  box.textContent = message;
  box.classList.add('show');
  clearTimeout(reading);
  reading = setTimeout(() => box.classList.remove('show'), Math.max(6000, 80 * message.length));
}

export const toasts: Feature = {
  tag: 'toast',
  load: () =>
    publish({
      showToast: (message, type = '') => show(message, type, 3000),
      toast: (message, type = '') => show(message, type, 3200),
    }),
};
