import type { Tone } from '../../app_shell/components';
import { byId } from '../../app_shell/dom';
import type { TestId } from '../pages/robustness';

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

/** Runs a test of the loaded trades and draws it. Its failure leaves earlier results on the page. */
export function runTest(test: Test, running: string, run: () => string): void {
  if (!(window.SA.trades?.length >= test.fewest)) {
    window.toast(`Need at least ${test.fewest} trades for ${test.purpose}`, 'rd');
    return;
  }
  say(test, `⏳ ${running}…`, 'accent');
  // The page stands still while it computes, so the line above has to be painted first.
  setTimeout(() => {
    try {
      say(test, `✅ ${run()}`, 'green');
    } catch (error) {
      say(test, `❌ ${error instanceof Error ? error.message : error}`, 'red');
      console.error(`${test.id.toUpperCase()} error:`, error);
    }
  }, 50);
}

export const showResults = ({ id }: Test): void => byId(`${id}-results`)?.removeAttribute('hidden');
