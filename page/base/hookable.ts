type AnyFunction = (...args: any[]) => any;

/** A function that other features follow: their hooks run after it, in the order in which they were added. */
export type Hookable<F extends AnyFunction> = F & {
  after(owner: string, run: (...args: Parameters<F>) => void): void;
};

export function hookable<F extends AnyFunction>(core: F): Hookable<F> {
  const hooks: { owner: string; run: (...args: Parameters<F>) => void }[] = [];
  const called = (...args: Parameters<F>): ReturnType<F> => {
    const result = core(...args);
    for (const { owner, run } of hooks)
      try {
        run(...args);
      } catch (error) {
        console.error(`[${owner}] hook failed`, error);
      }
    return result;
  };
  return Object.assign(called as unknown as F, {
    after: (owner: string, run: (...args: Parameters<F>) => void) => void hooks.push({ owner, run }),
  });
}
