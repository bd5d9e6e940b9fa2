/** Limits that another author's source has: none becomes looser. */
import type { Expert } from './expert';

/**
 * The first of an input's values that looks stricter than a limit. It may also be a percentage that nothing calls so, the
 * profit at which each trade ends, or switched off elsewhere.
 */
export const stricterThan = (limit: number, name: string, values: readonly unknown[]): string | undefined =>
  values.map(String).find((value) => {
    const size = Math.abs(Number(value));
    // 0 is none. Of pauses, the longer one is stricter.
    return size > 0 && (/^(?:Pause|Skip)/.test(name) ? size > limit : size < limit);
  });

/** Why a limit stays as it is; nothing where a source may take another one. */
export function stricterLimit({ source }: Expert, name: string, limit: number, tested?: unknown): string | undefined {
  const written = source.inputs.filter((input) => input.name === name).map(({ value }) => value);
  const own = stricterThan(limit, name, [...written, tested]);
  return own && `its own ${own} looks stricter`;
}

/** A limit as its input writes it: some have a loss below 0. */
export const limitLike = (own = '', limit: number | string): string =>
  own.startsWith('-') ? `-${limit}` : String(limit);
