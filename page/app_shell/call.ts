import { attributes, type Html } from './html';

/**
 * Lets an element run a page-wide function: `html`<button${call('showPage', 'page-entry')}>…``.
 * The function is looked up when the element is used, so it may come later or be replaced.
 */
export const call = (name: string, ...args: (string | number | boolean | null)[]): Html =>
  attributes({ 'data-call': name, 'data-args': args.length ? JSON.stringify(args) : undefined });
