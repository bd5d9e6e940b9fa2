import type { SourceView } from '../source/reading/view';

/** What the last analysis read. The patch, the editor and the exported text work on it, whatever the tabs hold by now. */
export const analysed: { source?: SourceView } = {};
