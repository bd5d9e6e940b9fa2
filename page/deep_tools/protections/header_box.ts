import { minuteStamp } from '../../base/format';
import { oneLine } from '../../ea_codegen/mql';
import type { PatchedSource } from './plan_item';

const WIDTH = 66;
const LINE = '═'.repeat(WIDTH);

const fact = (name: string, text: string): string => `// ║  ${name}: ${text.padEnd(51)}║`;

const several = (count: number, what: string): string => `${count} ${what}${count === 1 ? '' : 's'}`;

function list(title: string, entries: readonly string[]): string[] {
  return entries.length ? [`// ${title}:`, ...entries.map((entry) => `//   ${oneLine(entry)}`)] : [];
}

type Changes = Pick<PatchedSource, 'values' | 'injected' | 'notApplied'>;

/** What was done to a source, above it. */
export function headerBox({ values, injected, notApplied }: Changes, fileName: string, now: Date): string {
  const applied = [
    ...values.map(({ name, from, to }) => `${name}: ${from} → ${to}`),
    ...injected.map((title) => `[INJECTED] ${title}`),
  ];
  const counts = [
    several(values.length, 'parameter value'),
    injected.length > 0 && several(injected.length, 'structural injection'),
  ];
  return [
    `// ╔${LINE}╗`,
    `// ║  Blueprint-Patched Source — VA-Dedorora${' '.repeat(25)}║`,
    fact('Original ', oneLine(fileName) || 'uploaded source'),
    fact('Generated', `${minuteStamp(now)} UTC`),
    fact('Changes  ', counts.filter(Boolean).join(' + ')),
    `// ╚${LINE}╝`,
    ...list(
      'Changes applied',
      applied.map((change, at) => `${at + 1}. ${change}`),
    ),
    ...(applied.length || notApplied.length
      ? []
      : ['// No changes applied — all parameters already at recommended values']),
    ...list(
      'Not applied',
      notApplied.map(({ title, reason }) => `${title}: ${reason}`),
    ),
    '\n',
  ].join('\n');
}
