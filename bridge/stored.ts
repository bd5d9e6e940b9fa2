/** What the page has in the browser's storage, by key. */
export type Stored = Record<string, string>;

/** Under this key the page counts its changes of another one: of two texts, the one with more changes is the newer. */
export const countOf = (key: string): string => `${key} changes`;

/** By this name the bridge script asks for what the browser has lost, before the page begins. */
export const LOST = 'lost storage';
