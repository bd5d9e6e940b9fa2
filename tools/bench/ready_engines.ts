import { packedFile, samplePrices } from '../service/sample_prices';
import { launch, openPageIn } from '../testing/browser';
import { runPython } from '../testing/native_python';

const YEAR = 355_000;

const ALL_YEAR = { MaxDDFromPeakPct: 1000, RiskPercent: 0, RiskRefEquity: 0, FixedLotSize: 0.01 };
const RUN = { tf: 'M1', engine: 'v5', cfg_kw: { intrabar: 'legs' } };
const WORKS = [
  ['a year of minutes with v5', 'run_backtest_async', { ...RUN, params: ALL_YEAR }],
  [
    'nine combinations',
    'run_optimisation_async',
    {
      ...RUN,
      param_grid: {
        ...Object.fromEntries(Object.entries(ALL_YEAR).map(([name, value]) => [name, [value]])),
        BuySL_Width: [30, 37.5, 45],
        SellSL_Width: [20, 25, 30],
      },
    },
  ],
] as const;

const ON_THIS_COMPUTER = `
import asyncio, json
from time import perf_counter
from py_engine.harness import RUNS
prices = open('prices', 'rb').read()
for _, name, request in json.load(open('works')):
    since = perf_counter()
    asyncio.run(RUNS[name](prices, **request))
    print(1000 * (perf_counter() - since))`;

/** Aims: a year of minutes in 6 s natively and 18 s in the page; nine combinations in the time of four such runs. */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const prices = packedFile(samplePrices(YEAR));
  const native = runPython(ON_THIS_COMPUTER, { prices, works: JSON.stringify(WORKS) }) as number[];
  const browser = await launch();
  const page = await openPageIn(browser);
  await page.evaluate(() => window.pyeInit());
  const inPage = await page.evaluate(
    async ([content, works]) => {
      const bytes = Uint8Array.from(atob(content), (sign) => sign.charCodeAt(0));
      const times: number[] = [];
      for (const [, name, request] of works) {
        const since = performance.now();
        await window.PYE.runtime!.run(name, request, bytes, () => {});
        times.push(performance.now() - since);
      }
      return times;
    },
    [prices.toString('base64'), WORKS] as const,
  );
  await browser.close();
  return WORKS.flatMap(([label], i): [string, number][] => [
    [`Lab, ${label}, native Python`, native[i] ?? Number.NaN],
    [`Lab, ${label}, in the page`, inPage[i]!],
  ]);
}
