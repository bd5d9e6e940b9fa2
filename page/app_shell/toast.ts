import { byId } from './dom';
import type { Feature } from './feature';

declare global {
  /** Shows a message for 3 seconds: "gr" success, "rd" error. */
  var showToast: (message: string, type?: string) => void;
}

/** Cancels nothing: the earliest pending hide removes whatever is shown. */
function showToast(message: string, type = ''): void {
  const toast = byId('toast');
  if (!toast) return;
  toast.textContent = message;
  toast.className = `toast show ${type}`;
  setTimeout(() => toast.classList.remove('show'), 3000);
}

export const toast: Feature = { tag: 'toast', load: () => void Object.assign(window, { showToast }) };
