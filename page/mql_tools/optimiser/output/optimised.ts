import { braces, validateMQL } from '../../source/checks';
import { withoutDuplicates } from '../../source/duplicates';
import type { PatchRecord } from '../../source/patch_record';
import { SourceView } from '../../source/view';
import { type Patched, type Skipped, tellSkipped } from '../changes';
import { headerBox, withoutHeaderBox } from './header_box';

export interface Projection {
  net: number;
  gain: number;
  projected: number;
  /** The gain as a share of the net profit. */
  percent: number;
}

/** The optimised source, and what is said of it above the source and beside it. */
export interface Optimised {
  code: string;
  applied: readonly PatchRecord[];
  /** How many changes of the plan it does not hold. */
  notApplied: number;
  /** Names of the inputs that were declared twice. */
  duplicates: readonly string[];
  warnings: readonly string[];
  /** Only a profitable test has one. */
  projection?: Projection;
}

const project = (net: number, gain: number): Projection | undefined =>
  net > 0 && gain > 0 ? { net, gain, projected: net + gain, percent: Math.round((100 * gain) / net) } : undefined;

function warningsOf(source: SourceView, skipped: readonly Skipped[]): string[] {
  const { open, closed } = braces(source);
  return [
    ...tellSkipped(skipped),
    ...validateMQL(source),
    ...(open === closed ? [] : [`Brace mismatch: ${open} { vs ${closed} }`]),
  ];
}

/** `planned` counts the changes of the plan, `net` is what the test earned. */
export function optimised(
  { text, applied, skipped, gain }: Patched,
  { planned, net, now }: { planned: number; net: number; now: Date },
): Optimised {
  const { source, names } = withoutDuplicates(new SourceView(withoutHeaderBox(text.replace(/^\uFEFF/, ''))));
  const about = {
    applied,
    notApplied: planned - applied.length,
    duplicates: names,
    warnings: warningsOf(source, skipped),
    projection: project(net, gain),
  };
  return { ...about, code: headerBox(about, now) + source.text };
}
