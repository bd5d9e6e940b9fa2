import type { SourceView } from '../../source/view';

/** Adds a function at the end, where it finds all that is declared. MQL5 may call it from further up. */
export function append(source: SourceView, text: string): SourceView {
  const end = source.text.length;
  return source.replace({ start: end, end }, `${source.text.endsWith('\n') ? '' : '\n'}\n${text}`);
}

/** Where the outermost #if around a place begins: what stands in it may be left out. */
export function branchAround({ code }: SourceView, place: number): number | undefined {
  const open: number[] = [];
  for (const { 1: directive, index } of code.slice(0, place).matchAll(/^[ \t]*#[ \t]*(if|endif)/gm)) {
    if (directive === 'if') open.push(index);
    else open.pop();
  }
  return open[0];
}
