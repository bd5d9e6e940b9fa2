import type { SourceView } from '../source/reading/view';

/** The source of the last analysis. The patch and the exported report use it, whatever the tabs hold by now. */
export const analysed: { source?: SourceView } = {};
