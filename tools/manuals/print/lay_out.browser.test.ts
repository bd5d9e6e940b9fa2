import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { launch } from '../../testing/browser';
import { layOut, overflows } from './lay_out';

const browser = await launch();
after(() => browser.close());

const PRINTED = `<!doctype html><style>* { margin: 0; box-sizing: border-box }
  ${readFileSync(join(import.meta.dirname, 'print.css'), 'utf8')}</style>`;
const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="500" height="450"/>')}`;

test('a picture that just misses the end of a page becomes smaller, and no other does', async () => {
  const page = await browser.newPage();
  const widthBelow = async (text: number) => {
    await page.setContent(`<!doctype html><style>body, p { margin: 0 } p { break-inside: avoid }</style>
      <div style="height: ${text}px"></div><p class="help-figure"><img src="${PICTURE}"><br><small>Caption</small></p>`);
    await page.evaluate(layOut);
    return page.evaluate(() => document.querySelector('img')!.width);
  };
  assert.equal(await widthBelow(400), 500);
  const fitted = await widthBelow(600);
  assert.ok(fitted > 350 && fitted < 400, `${fitted} pixels`);
  assert.equal(await widthBelow(800), 500);
});

test('a page of a guide is too long where its lines break on paper, not in a wide window', async () => {
  const page = await browser.newPage();
  await page.emulateMedia({ media: 'print' });
  const guidePage = (words: number) => `<section class="guide-page"><p>${'word '.repeat(words)}</p></section>`;
  await page.setContent(`${PRINTED}${guidePage(300)}${guidePage(1500)}`);
  const [short, long] = await page.evaluate(overflows);
  assert.equal(short, 0);
  assert.ok(long! > 0);
});

/** The page of each place that a link of the file leads to. */
function pagesIn(pdf: Buffer): Map<string, string> {
  const text = pdf.toString('latin1');
  const pages = Array.from(text.matchAll(/^(\d+) 0 obj\s<<\/Type \/Page\s/gm), ([, object]) => object);
  return new Map(
    Array.from(text.matchAll(/\/([\w-]+) \[(\d+) 0 R \/XYZ/g), ([, place, object]) => [
      place!,
      String(pages.indexOf(object) + 1),
    ]),
  );
}

test('the contents name the pages on which the chapters are printed', async () => {
  const chapters = Array.from({ length: 60 }, (_, at) => `chapter-${at}`);
  const row = (name: string, text: string) => `<div class="help-tr ${name}"><div>Term</div><div>${text}</div></div>`;
  const rows = (count: number) => row('', 'What it means '.repeat(count)).repeat(count);
  const page = await browser.newPage();
  await page.emulateMedia({ media: 'print' });
  await page.setContent(`${PRINTED}
    <div class="cover-page"><h1>Manual</h1></div>
    <nav class="contents"><h2>Contents</h2>${chapters.map((id) => `<a href="#${id}"><span>1</span><span>${id}</span></a>`).join('')}</nav>
    ${chapters
      .map(
        (id, at) => `<section class="help-section" id="${id}"><h2 class="help-h2">${id}</h2>
          <div class="help-body"><div class="help-table">${row('help-th', 'Meaning')}${rows(1 + (at % 17))}</div></div></section>`,
      )
      .join('')}`);
  await page.evaluate(layOut);
  const named = await page.evaluate(() =>
    Array.from(document.querySelectorAll<HTMLAnchorElement>('.contents a'), ({ hash, dataset }) => [
      hash.slice(1),
      dataset.page,
    ]),
  );
  const printed = pagesIn(await page.pdf({ preferCSSPageSize: true }));
  assert.deepEqual(
    named,
    chapters.map((id) => [id, printed.get(id)]),
  );
  assert.ok(Number(printed.get(chapters.at(-1)!)) > 12);
});
