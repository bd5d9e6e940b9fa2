import { minuteStamp, several } from '../../base/format';
import { oneLine } from '../../ea_codegen/mql';
import type { PatchedSource } from './plan_item';

const WIDTH = 66;
const LINE = '═'.repeat(WIDTH);

const fact = (name: string, text: string): string => `// ║  ${name}: ${text.padEnd(51)}║`;

function list(title: string, entries: readonly string[]): string[] {
  return entries.length ? [`// ${title}:`, ...entries.map((entry) => `//   ${oneLine(entry)}`)] : [];
}

type Changes = Pick<PatchedSource, 'values' | 'injected' | 'notApplied'>;

/** "1 parameter value + 2 structural injections"; empty where nothing changed. */
export const countChanges = ({ values, injected }: Pick<Changes, 'values' | 'injected'>): string =>
  [
    values.length > 0 && several(values.length, 'parameter value'),
    injected.length > 0 && several(injected.length, 'structural injection'),
  ]
    .filter(Boolean)
    .join(' + ');

/** The comment above a patched source, which lists what was done to it. */
export function headerBox({ values, injected, notApplied }: Changes, fileName: string, now: Date): string {
  const applied = [
    ...values.map(({ name, from, to }) => `${name}: ${from} → ${to}`),
    ...injected.map((title) => `[INJECTED] ${title}`),
  ];
  return [
    `// ╔${LINE}╗`,
    `// ║  Blueprint-Patched Source — VA-Dedorora${' '.repeat(25)}║`,
    fact('Original ', oneLine(fileName) || 'uploaded source'),
    fact('Generated', `${minuteStamp(now)} UTC`),
    fact('Changes  ', countChanges({ values, injected })),
    `// ╚${LINE}╝`,
    ...list(
      'Changes applied',
      applied.map((change, at) => `${at + 1}. ${change}`),
    ),
    ...list(
      'Not applied',
      notApplied.map(({ title, reason }) => `${title}: ${reason}`),
    ),
    '\n',
  ].join('\n');
}
