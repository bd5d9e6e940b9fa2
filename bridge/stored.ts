/** What the page has in the browser's storage, by key. */
export type Stored = Record<string, string>;

/** The key that counts the page's changes: of two such records, the one with more is the newer. */
export const CHANGES = 'qv_storage_changes';

/** By this name the bridge script asks for what the browser has lost, before the page begins. */
export const LOST = 'lost storage';
