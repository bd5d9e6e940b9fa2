import type { SourceView } from './view';

/** Several tools ask the same of a source, and a long one takes a while: it is searched once. */
export function oncePerSource<T extends object>(find: (source: SourceView) => T): (source: SourceView) => T {
  const known = new WeakMap<SourceView, T>();
  return (source) => {
    const found = known.get(source) ?? find(source);
    known.set(source, found);
    return found;
  };
}
