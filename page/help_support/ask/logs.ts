/** "Attach my logs": the ends of a terminal's newest day logs. */
import type { LogKind, Terminal } from '../../../bridge/records';
import { options } from '../../base/components';
import { byId, fill } from '../../base/dom';
import { attach } from './attachments';
import { ASK, type Attachment } from './state';

const MOST_SIGNS = 14_000;

const choice = () => byId<HTMLSelectElement>('akTerm')!;

/** Asks for the terminals until there are some. */
export async function offerTerminals(): Promise<void> {
  if (ASK.terms.length || !window.qvMt5 || !window.qvWatch) return;
  const found = await window.qvMt5.terminals().catch(() => undefined);
  if (!found?.terminals?.length) return;
  ASK.terms = found.terminals;
  const names = ASK.terms.map(({ label, dir }, at) => [String(at), label || dir || `Terminal ${at + 1}`] as const);
  fill('akTerm', options(names));
  choice().hidden = names.length < 2;
  byId('akLogBtn')!.hidden = false;
}

/** As the terminal names its day logs: 20260105. */
const dayOf = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('');

/** Today's lines, else those of the newest day. */
async function lastLines({ id, label, dir, mql5 }: Terminal, kind: LogKind, most: number): Promise<string[]> {
  const terminal = { id, label, dir, mql5 };
  const read = (day: string) => window.qvWatch!.readDay(terminal, kind, day);
  try {
    let log = await read(dayOf(new Date()));
    if (!log.ok) {
      const newest = (await window.qvWatch!.listDays(terminal))[kind].toSorted().at(-1);
      if (newest) log = await read(newest);
    }
    return log.ok ? log.lines.slice(-most) : [];
  } catch {
    return [];
  }
}

async function readLogs(terminal: Terminal): Promise<Attachment> {
  const [experts, journal] = await Promise.all([
    lastLines(terminal, 'experts', 150),
    lastLines(terminal, 'journal', 60),
  ]);
  const count = experts.length + journal.length;
  if (!count) throw new Error('No log files were found for that terminal.');
  const text = [
    ...(experts.length ? ['--- Experts ---', ...experts] : []),
    ...(journal.length ? ['--- Journal ---', ...journal] : ['']),
  ].join('\n');
  return { label: `${terminal.label || 'terminal'}, last ${count} lines`, text: text.slice(-MOST_SIGNS) };
}

export async function askMeLogs(): Promise<void> {
  const terminal = ASK.terms[Number(choice().value)];
  if (terminal) await attach('logs', 'reading the logs…', () => readLogs(terminal));
}
