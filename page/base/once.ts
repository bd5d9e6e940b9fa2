/** Makes a function that works out its result at the first call, and gives the same one at each further call. */
export function once<Result>(workOut: () => Result): () => Result {
  let known: Result | undefined;
  return () => (known ??= workOut());
}
