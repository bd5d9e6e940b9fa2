import type { Tone } from '../../base/components';
import { byId, fill } from '../../base/dom';
import { otherReport, type TestId } from '../pages/robustness';
import { followAnalysis, SA } from '../state';

/** What a number field says, if it says one. */
export function fieldNumber(id: string): number | null {
  const value = Number.parseFloat(byId<HTMLInputElement>(id)?.value ?? '');
  return Number.isNaN(value) ? null : value;
}

export const within = (low: number, high: number, value: number): number => Math.min(Math.max(value, low), high);

function say({ id }: Test, text: string, tone: Tone | 'accent'): void {
  const line = byId(`${id}-status`);
  if (!line) return;
  line.textContent = text;
  line.className = `run-status ${tone === 'accent' ? tone : `tone-${tone}`}`;
}

export interface Test {
  id: TestId;
  fewest: number;
  /** What the trades are needed for. */
  purpose: string;
}

/** Whose results are on the pages: the name of the report and, as the same file may be loaded again, its trades. */
const tested = new Map<TestId, { name: string; trades: string }>();

const tradesOnDisplay = (): string => SA.trades.map(({ pnl }) => pnl).join();

/** Results stay when another report comes. Then the page says whose they are. */
function nameOthers(): void {
  if (!tested.size) return;
  const shown = tradesOnDisplay();
  for (const [id, { name, trades }] of tested) {
    const other = trades !== shown;
    byId(`${id}-other`)?.toggleAttribute('hidden', !other);
    if (other) fill(`${id}-other`, otherReport(name));
  }
}

export const followTests = (): void => followAnalysis('robustness', { draw: nameOthers, clear: nameOthers });

/** Runs a test of the loaded trades and draws it. Its failure leaves earlier results on the page. */
export function runTest(test: Test, running: string, run: () => string): void {
  if (!(SA.trades?.length >= test.fewest)) {
    window.toast(`Need at least ${test.fewest} trades for ${test.purpose}`, 'rd');
    return;
  }
  say(test, `⏳ ${running}…`, 'accent');
  // The page stands still while it computes, so the line above has to be painted first.
  setTimeout(() => {
    try {
      say(test, `✅ ${run()}`, 'green');
      tested.set(test.id, { name: SA._loadedFileName ?? '', trades: tradesOnDisplay() });
      nameOthers();
    } catch (error) {
      say(test, `❌ ${error instanceof Error ? error.message : error}`, 'red');
      console.error(`${test.id.toUpperCase()} error:`, error);
    }
  }, 50);
}

export const showResults = ({ id }: Test): void => byId(`${id}-results`)?.removeAttribute('hidden');
