import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { launch, openPageIn } from '../testing/browser';

const source = readFileSync(join(import.meta.dirname, '../../page/ea_codegen/reviewed/everything_on.mq5'), 'utf8');

/** Aims: a switch takes no longer than the source in one `pre`; the proposals of 200,000 signals 0.3 s. */
export async function bench(): Promise<[string, number][]> {
  const browser = await launch();
  const page = await openPageIn(browser);
  await page.evaluate((text) => {
    window.go('analyser');
    Object.assign(window.OPT, { originalCode: text });
    window.showPage('anl-page-optimizer');
  }, source);
  const times = await page.evaluate(async (text) => {
    const drawn = async (act: () => void) => {
      // From the beginning of a frame until it is painted
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      act();
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      return performance.now() - start;
    };
    const median = async (act: () => void) => {
      const all: number[] = [];
      for (let run = 0; run < 15; run++) all.push(await drawn(act));
      return all.sort((a, b) => a - b)[7]!;
    };
    const toggled = await median(() => window.optToggle('version'));
    const pre = document.createElement('pre');
    document.querySelector('#anl-page-optimizer')!.prepend(pre);
    const plain = await median(() => {
      pre.textContent = '';
      pre.textContent = text;
    });
    pre.remove();
    const signalLog = Array.from({ length: 200_000 }, (_, n) => ({
      cycle_id: n,
      signal_id: 1,
      blocked_by: n % 4 ? `Gate${n % 9}` : '',
      utc_hour: n % 24,
      direction_attempted: n % 2 ? 'SELL' : 'BUY',
      ai_confidence: (n % 97) / 100,
      ti_regime_name: n % 3 ? 'Ranging' : 'Trend',
    }));
    const signalOutcomes = signalLog
      .filter(({ blocked_by }) => !blocked_by)
      .map(({ cycle_id, signal_id }) => ({ cycle_id, signal_id, pnl: (cycle_id % 211) - 100 }));
    const planned = async (logs: object) => {
      Object.assign(window, { ILogs: logs });
      return drawn(() => window.showPage('anl-page-optimizer'));
    };
    const without = await planned({ ready: false });
    const withLogs = await planned({ ready: true, data: { signalLog, signalOutcomes } });
    return { toggled, plain, proposals: withLogs - without };
  }, source);
  await browser.close();
  return [
    ['a switch of the plan for 5,000 lines', times.toggled],
    ['… the same source shown in one pre', times.plain],
    ['proposals from 200,000 logged signals', times.proposals],
  ];
}
