import { launch, openPageIn } from '../testing/browser';

/** Aims: 20 ms for a page switch, hooks and drawing included. */
export async function bench(): Promise<[string, number][]> {
  const browser = await launch();
  const page = await openPageIn(browser);
  const [mean, worst] = await page.evaluate(() => {
    const pages = [...document.querySelectorAll('.ps')].map(({ id }) => id);
    const times = pages.map((id) => {
      const start = performance.now();
      window.showPage(id);
      document.body.getBoundingClientRect();
      return performance.now() - start;
    });
    return [times.reduce((sum, time) => sum + time, 0) / times.length, Math.max(...times)];
  });
  await browser.close();
  return [
    ['a page switch, on average over all pages', mean!],
    ['the slowest page switch', worst!],
  ];
}
