/** Limits that another author's source has: none becomes looser, nor looser than it was tested. */
import type { Expert } from './expert';
import { refusal } from './refusal';

/** Of pauses, the longer one is stricter. */
const isPause = (name: string): boolean => /^(?:Pause|Skip)/.test(name);

/** How authors write that a limit is off. */
const isOff = (value: string): boolean => [0, -1].includes(Number(value));

/**
 * The first of an input's values that looks stricter than a limit. It only looks so: the value may also be an unnamed
 * percentage, the profit at which each trade ends, or switched off elsewhere.
 */
export const stricterThan = (limit: number, name: string, values: readonly unknown[]): string | undefined =>
  values.map(String).find((value) => {
    const size = Math.abs(Number(value));
    return !isOff(value) && (isPause(name) ? size > limit : size < limit);
  });

/** A limit as its input writes it: some have a loss below 0. */
export const limitLike = (own = '', limit: number): string =>
  own.startsWith('-') && !isOff(own) ? `-${limit}` : String(limit);

/** What an input gets for a wanted limit: the `tested` value if that is the strictest. `unfit` says why it stays. */
export function ownLimit(expert: Expert, name: string, wanted: number, inTest: unknown) {
  const written = expert.source.inputs.filter((input) => input.name === name).map(({ value }) => value);
  const own = stricterThan(wanted, name, written);
  const tested = stricterThan(Math.abs(Number(own ?? wanted)), name, [inTest]);
  const limit = Math.abs(Number(tested ?? wanted));
  const value = isPause(name) ? String(limit) : limitLike(written[0], limit);
  const isOwn = own !== undefined && tested === undefined;
  return {
    value,
    tested,
    unfit: refusal(expert, name, value) ?? (isOwn ? `its own ${own} looks stricter` : undefined),
  };
}
