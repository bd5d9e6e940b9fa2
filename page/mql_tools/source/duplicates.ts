import type { Input, SourceView } from './view';

/** Where a position stands among branches of `#if`: the same text for all positions that are compiled together. */
function branchOf(code: string, position: number): string {
  const open: string[] = [];
  for (const { 1: word, index } of code.slice(0, position).matchAll(/^[ \t]*#[ \t]*(if|el|endif)/gm))
    if (word === 'endif') open.pop();
    else if (word === 'el') open.push(`${open.pop()}+`);
    else open.push(String(index));
  return open.join();
}

/** Takes out a declaration, and its line when nothing but a comment is left on it. */
function withoutDeclaration(source: SourceView, { declaration }: Input): SourceView {
  const line = source.lineAt(declaration.start);
  const rest = source.code.slice(line.start, declaration.start) + source.code.slice(declaration.end, line.end);
  return source.replace(rest.trim() ? declaration : { start: line.start, end: line.end + 1 }, '');
}

/** Of inputs that are declared twice, as in a file that was optimised before, the last declaration stays. */
export function withoutDuplicates(source: SourceView): { source: SourceView; names: string[] } {
  const { inputs, code } = source;
  const isAlone = ({ declaration }: Input) =>
    inputs.filter((other) => other.declaration.start === declaration.start).length === 1;
  const replaced = inputs.filter((input, at) => {
    const next = inputs.slice(at + 1).find(({ name }) => name === input.name);
    return next && isAlone(input) && branchOf(code, input.declaration.start) === branchOf(code, next.declaration.start);
  });
  return {
    // From the end, so that the places before stay.
    source: replaced.reduceRight(withoutDeclaration, source),
    names: [...new Set(replaced.map(({ name }) => name))],
  };
}
