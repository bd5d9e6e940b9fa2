/** What the page has in the browser's storage, by key. */
export type Stored = Record<string, string>;

/**
 * The key under which the page counts how often it has changed the text of `key`. Of two copies of a text, the one with
 * more changes is the newer.
 */
export const countOf = (key: string): string => `${key} changes`;

/** By this name the bridge script asks for what the browser has lost, before the page begins. */
export const LOST = 'lost storage';
