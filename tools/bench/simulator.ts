import { launch, openPageIn } from '../testing/browser';

/** Aims: a toggle is drawn within 100 ms for 10,000 trades; for 100,000 in twice the time that copying them takes. */
export async function bench(): Promise<[string, number][]> {
  const browser = await launch();
  const rows: [string, number][] = [];
  for (const count of [10_000, 100_000]) {
    const page = await openPageIn(browser);
    const [toggled, copied] = await page.evaluate(async (size) => {
      const timeOf = (ms: number) => new Date(ms).toISOString().slice(0, 19).replace('T', ' ').replaceAll('-', '.');
      const trades = Array.from({ length: size }, (_, at) => {
        const opened = Date.UTC(2015, 0, 1) + at * 3_000_000;
        const entry_time = timeOf(opened);
        return {
          n: at + 1,
          entry_time,
          exit_time: timeOf(opened + 1_500_000 + (at % 7) * 900_000),
          dir: at % 3 ? 'buy' : 'sell',
          vol: 0.1,
          entry_price: 1900 + (at % 9973) / 100,
          exit_price: 1901,
          tp: 0,
          sl: 0,
          pnl: ((at * 7919) % 401) - 198,
          price_pnl: ((at * 7919) % 401) - 198,
          balance: 10_000,
          comment: '',
          swap: 0,
          hour: Number(entry_time.slice(11, 13)),
          dow: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'][new Date(opened).getUTCDay()]!,
          date: entry_time.slice(0, 10),
          month: entry_time.slice(0, 7),
          hold_min: 25 + (at % 7) * 15,
          move: (((at * 7919) % 401) - 198) / 10,
          partials: 1,
          exit_comments: '',
        };
      });
      Object.assign(window.SA, { trades, summary: { symbol: 'XAUUSD', deposit: 1_000_000 }, loaded: true });
      window.go('analyser');
      window.showPage('anl-page-simulator');
      const median = async (act: () => void) => {
        const all: number[] = [];
        for (let run = 0; run < 9; run++) {
          await new Promise(requestAnimationFrame);
          const start = performance.now();
          act();
          await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
          all.push(performance.now() - start);
        }
        return all.sort((a, b) => a - b)[4]!;
      };
      const toggle = document.querySelector<HTMLInputElement>('#sim-chk-hours')!;
      let copies: object[] = [];
      return [
        await median(() => toggle.click()),
        await median(() => {
          copies = [];
          for (const trade of trades) copies.push({ ...trade, _adjPnl: trade.pnl });
        }),
      ] as const;
    }, count);
    rows.push([`a toggle of the simulator, ${count} trades`, toggled], ['… the same trades copied one by one', copied]);
    await page.context().close();
  }
  await browser.close();
  return rows;
}
