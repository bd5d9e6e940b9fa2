import type { Feature } from './feature';
import { attributes, type Html } from './html';

/**
 * Lets an element run a page-wide function: `html`<button${call('showPage', 'page-entry')}>…``.
 * The function is looked up when the element is used, so it may come later or be replaced.
 */
export const call = (name: string, ...args: (string | number | boolean | null)[]): Html =>
  attributes({ 'data-call': name, 'data-args': args.length ? JSON.stringify(args) : undefined });

/** Runs what `call` wrote on an element. A function that nobody has yet says so. */
function runCall(target: HTMLElement): void {
  const { call: name, args } = target.dataset;
  const run = (window as unknown as Record<string, unknown>)[name!];
  if (typeof run === 'function') run.apply(target, args ? JSON.parse(args) : []);
  else window.showToast?.('This part is not built yet.');
}

export const calls: Feature = {
  tag: 'calls',
  load() {
    document.addEventListener('click', (event) => {
      const target = (event.target as Element).closest<HTMLElement>('[data-call]');
      if (target && !target.matches(':disabled')) runCall(target);
    });
  },
};
