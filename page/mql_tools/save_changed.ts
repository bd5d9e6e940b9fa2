import { saveMql5 } from '../base/save_file';
import { withLineEndsOf } from './source/reading/line_ends';

/** Offers a changed copy of a source as a download, and says whether the file is there. */
export const saveChanged = (name: string, changed: string, source: string): Promise<boolean> =>
  saveMql5(name, withLineEndsOf(source, changed));
