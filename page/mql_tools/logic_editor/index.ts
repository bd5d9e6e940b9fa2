import type { SourceView } from '../source/view';

export function startLogicEditor(): void {}

/** Fills the editor from the source that the Code Analyser has just read. */
export function lePopulate(_source: SourceView): void {}
