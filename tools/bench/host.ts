import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SETTLED } from '../testing/browser';
import { install } from '../testing/host';

const MEGABYTES = 250;

/** Times the host's start until Home is shown (aim: 2 s), and reading a large price file in the page (aim: 5 s). */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  let clean = async () => {};
  const installation = install({
    atEnd(cleaning) {
      clean = cleaning;
    },
  });
  const first = installation.start();
  const settled = await first.page();
  await settled.evaluate((storage) => Object.assign(localStorage, storage), SETTLED);
  await first.end();

  const start = Date.now();
  const page = await installation.start().page();
  const painted = await page.evaluate(
    () => performance.timeOrigin + performance.getEntriesByName('first-contentful-paint')[0]!.startTime,
  );

  const data = join(installation.folder, 'Data');
  mkdirSync(data);
  writeFileSync(join(data, 'prices.csv'), Buffer.alloc(MEGABYTES * 1e6, '2024.01.02,00:00,1.10427,1.10429,1.10425\n'));
  const read = await page.evaluate(async () => {
    const from = performance.now();
    await window.qvData!.readBuffer('prices.csv');
    return performance.now() - from;
  });
  await clean();
  return [
    ['Home after the start of the host', painted - start],
    [`${MEGABYTES} MB of prices in the page`, read],
  ];
}
