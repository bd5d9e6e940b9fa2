import { SourceView } from './view';

let latest: SourceView | undefined;

/** Several tools read the same source one after the other: a long one is searched through once. */
export function viewOf(text: string): SourceView {
  if (latest?.text !== text) latest = new SourceView(text);
  return latest;
}
