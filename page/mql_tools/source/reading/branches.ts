import { oncePerSource } from './once_per_source';
import type { SourceView } from './view';

interface Branch {
  /** Where its `#if` begins. */
  start: number;
  /** 1 behind the first `#else` or `#elif`, and so on. */
  part: number;
}

const directives = oncePerSource(({ code }) => Array.from(code.matchAll(/^[ \t]*#[ \t]*(if|el|endif)/gm)));

/** The branches that a place stands in, the outermost first. The compiler may leave out what stands in one. */
export function branchesAround(source: SourceView, place: number): Branch[] {
  const open: Branch[] = [];
  for (const { 0: line, 1: directive, index } of directives(source))
    if (index + line.length > place) break;
    else if (directive === 'if') open.push({ start: index, part: 0 });
    else if (directive === 'endif') open.pop();
    else if (open.length) open.at(-1)!.part++;
  return open;
}
