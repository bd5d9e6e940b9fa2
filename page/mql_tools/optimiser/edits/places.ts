import { branchesAround } from '../../source/branches';
import type { SourceView } from '../../source/view';

/** Adds a function at the end, where it finds all that is declared. MQL5 may call it from further up. */
export function append(source: SourceView, text: string): SourceView {
  const end = source.text.length;
  return source.replace({ start: end, end }, `${source.text.endsWith('\n') ? '' : '\n'}\n${text}`);
}

/** Where the outermost #if around a place begins: what stands in it may be left out. */
export const branchAround = ({ code }: SourceView, place: number): number | undefined =>
  branchesAround(code, place)[0]?.start;
