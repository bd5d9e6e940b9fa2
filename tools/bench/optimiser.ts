import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { launch, openPageIn } from '../testing/browser';

const source = readFileSync(join(import.meta.dirname, '../../page/ea_codegen/reviewed/everything_on.mq5'), 'utf8');

/**
 * Aims: a switch takes no longer than showing the source in one `pre`, and one of the Blueprint at most twice as long;
 * the proposals from 200,000 signals take 0.3 s.
 */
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
    window.SA.trades = Array.from({ length: 40 }, (_, n) => ({
      ...{ n, entry_time: `2025-01-06 ${10 + (n % 9)}:00:00`, exit_time: `2025-01-06 ${10 + (n % 9)}:40:00` },
      ...{ dir: n % 2 ? 'sell' : 'buy', vol: 0.1, entry_price: 2000.01, exit_price: 2001, tp: 0, sl: 0 },
      ...{
        pnl: n % 3 ? 20 : -30,
        price_pnl: n % 3 ? 20 : -30,
        balance: 1000,
        comment: '',
        swap: 0,
        hour: 10 + (n % 9),
        dow: 'Mon',
        date: '2025-01-06',
      },
      ...{ month: '2025-01', hold_min: 40, move: n % 3 ? 2 : -3, partials: 1, exit_comments: '' },
    }));
    Object.assign(window.SA, { loaded: true, mqlSource: text, mqlConfirmed: true });
    window.showPage('anl-page-strategy');
    window.runDeepAnalysis();
    while (!window.DA.blueprint) await new Promise((done) => setTimeout(done, 50));
    const injected = await median(() => window.bpToggleInjection('time_filter'));
    window.showPage('anl-page-optimizer');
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
    return { toggled, injected, plain, proposals: withLogs - without };
  }, source);
  await browser.close();
  return [
    ['a switch of the plan for 5,000 lines', times.toggled],
    ['a switch of the Blueprint for the same source', times.injected],
    ['… the same source shown in one pre', times.plain],
    ['proposals from 200,000 logged signals', times.proposals],
  ];
}
