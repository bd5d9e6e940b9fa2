import { behindBracket } from './statements';
import type { SourceView } from './view';

const HEADER =
  /\b(?!(?:if|for|while|switch)\b)([A-Za-z_]\w*)\s*\((?:[^()]|\([^()]*\))*\)\s*(?:(?:const|export)\s*)?\{/g;

function find({ code }: SourceView): Map<string, string[]> {
  const found = new Map<string, string[]>();
  for (const { 0: header, 1: name, index } of code.matchAll(HEADER)) {
    const start = index + header.length - 1;
    const body = code.slice(start, behindBracket(code, start));
    found.set(name!, [...(found.get(name!) ?? []), body]);
  }
  return found;
}

const known = new WeakMap<SourceView, ReadonlyMap<string, readonly string[]>>();

/**
 * The bodies of all functions and methods by name. Several have one name where classes share it, or branches of
 * `#ifdef`: only the compiler knows which one is called.
 */
export function definitions(source: SourceView): ReadonlyMap<string, readonly string[]> {
  const found = known.get(source) ?? find(source);
  known.set(source, found);
  return found;
}
