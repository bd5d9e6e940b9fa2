import type { Category } from '../../vocabulary/meanings';

/** The kinds of lines that are shown, in this order. */
export const CATEGORIES: readonly [category: Exclude<Category, 'noise'>, title: string, name: string][] = [
  ['gates', 'Entry gates — signals the engine refused', 'Gates'],
  ['entries', 'Entries', 'Entries'],
  ['exits', 'Exits and trade management', 'Exits'],
  ['brakes', 'Risk brakes — halts, pauses, floors', 'Brakes'],
  ['execution', 'Execution — rejects, spread, quotes', 'Execution'],
  ['health', 'Health — start-up, symbol guard', 'Health'],
  ['session', 'Sessions — attach, detach, test runs', 'Sessions'],
];
