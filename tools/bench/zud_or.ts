import { launch, openPageIn } from '../testing/browser';

const LINES = [
  "Trades   '10000000': failed market buy 0.10 XAUUSD sl: 4310.55 tp: 4350.10 [Invalid stops]",
  'GOLD (XAUUSD,M5)   retcode=10016  deal=0  order=0',
  "Network   '10000000': authorized on Broker-Demo through Access Server 3 (ping: 21.44 ms, build 5200)",
];

const log = (lines: number): string =>
  Array.from({ length: lines }, (_, n) => `2025.12.22 10:00:${n + 10}.123   ${LINES[n % 3]}`).join('\n');

/** Screenshots of a whole screen. Aim: 4 s for a terminal's window, the start of the text reader included. */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const browser = await launch();
  const screen = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  const page = await openPageIn(browser);
  const results: [string, number][] = [];
  for (const [label, chart, lines] of [
    ['a chart above 15 lines of a log read', 810, 15],
    ['60 lines of a log read', 0, 60],
  ] as const) {
    const above = `<div style="height: ${chart}px; background: black"></div>`;
    await screen.setContent(`${above}<pre style="margin: 0; font: 12px/18px sans-serif">${log(lines)}</pre>`);
    const picture = { name: 'screen.png', mimeType: 'image/png', buffer: await screen.screenshot() };
    const start = performance.now();
    await page.locator('#akFile').setInputFiles(picture);
    await page.getByText(`${lines} lines read`).waitFor({ state: 'attached' });
    results.push([label, performance.now() - start]);
  }
  await browser.close();
  return results;
}
