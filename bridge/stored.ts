/** What the page has in the browser's storage, by key. */
export type Stored = Record<string, string>;

/** The key that counts the page's changes: of two such records, the one with more is the newer. */
export const CHANGES = 'qv_storage_changes';
