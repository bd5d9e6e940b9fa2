interface Branch {
  /** Where its `#if` begins. */
  start: number;
  /** 1 behind the first `#else` or `#elif`, and so on. */
  part: number;
}

/** The branches that a place stands in, the outermost first. The compiler may leave out what stands in one. */
export function branchesAround(code: string, place: number): Branch[] {
  const open: Branch[] = [];
  for (const { 1: directive, index } of code.slice(0, place).matchAll(/^[ \t]*#[ \t]*(if|el|endif)/gm))
    if (directive === 'if') open.push({ start: index, part: 0 });
    else if (directive === 'endif') open.pop();
    else if (open.length) open.at(-1)!.part++;
  return open;
}
