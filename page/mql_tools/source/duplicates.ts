import { branchesAround } from './branches';
import type { Input, SourceView } from './view';

/** Whether the compiler takes both or neither. */
const areTogether = (code: string, a: Input, b: Input): boolean =>
  JSON.stringify(branchesAround(code, a.declaration.start)) ===
  JSON.stringify(branchesAround(code, b.declaration.start));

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
    return next && isAlone(input) && areTogether(code, input, next);
  });
  return {
    // From the end, so that the places before stay.
    source: replaced.reduceRight(withoutDeclaration, source),
    names: [...new Set(replaced.map(({ name }) => name))],
  };
}
