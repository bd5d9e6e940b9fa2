import type { PatchRecord } from '../../source/changes/patch_record';
import type { SourceView } from '../../source/reading/view';
import { type PlanInput, propose } from './plan_input';

const VERSION = '12.00';
const line = (version: string): string => `#property version   "${version}"`;

function findVersion({ code, text }: SourceView) {
  const found = /#property[ \t]+version[ \t]+"([^"\n]*)"/.exec(code);
  if (!found) return undefined;
  const place = { start: found.index, end: found.index + found[0].length };
  return { place, value: text.slice(place.end - 1 - found[1]!.length, place.end - 1) };
}

export function version({ source }: PlanInput): PatchRecord[] {
  const current = findVersion(source)?.value;
  if (current === undefined || current === VERSION) return [];
  return [
    propose(
      {
        id: 'version',
        priority: 'low',
        category: 'Metadata',
        confidence: 100,
        title: `Version: ${current} → ${VERSION} (Optimised)`,
        desc: 'Bumps version so you can distinguish optimised from original in MetaTrader.',
        oldCode: line(current),
        newCode: line(VERSION),
      },
      (view) => {
        const place = findVersion(view)?.place;
        return place ? view.replace(place, line(VERSION)) : 'the source states no version';
      },
    ),
  ];
}
