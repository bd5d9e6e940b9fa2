import type { Input } from '../chart_file/chart_file';
import { presetInputs } from '../chart_file/preset';

/** Inputs that identify the build and its positions: no release changes them. The terminal ignores unknown inputs. */
const OWN = ['InpBuildUID', 'InpMagicNumber'];

interface Carried {
  inputs: Input[];
  /** Names that the newer build no longer has. */
  dropped: string[];
  /** The chart ran the old release's standard values, so it takes the new ones. */
  follow: boolean;
}

/** The chart's inputs for a newer copy. A "1.00" where the old standard says "1.0" counts as the trader's own value. */
export function carryInputs(
  chart: Input[],
  names: string[] | undefined,
  oldStandard: string | null | undefined,
  newStandard: string | null | undefined,
): Carried {
  const has = new Set([...(names?.length ? names : chart.map(([name]) => name)), ...OWN]);
  const old = new Map(presetInputs(oldStandard ?? ''));
  const next = new Map(presetInputs(newStandard ?? ''));
  for (const name of OWN) {
    old.delete(name);
    next.delete(name);
  }
  const follow = !!newStandard && old.size > 0 && chart.every(([name, value]) => (old.get(name) ?? value) === value);
  const kept = chart.filter(([name]) => has.has(name));
  return {
    inputs: follow ? kept.map(([name, value]) => [name, next.get(name) ?? value]) : kept,
    dropped: chart.filter(([name]) => !has.has(name)).map(([name]) => name),
    follow,
  };
}
