import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { launch } from '../../testing/browser';
import { fitPictures } from './fit_pictures';

const browser = await launch();
after(() => browser.close());

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="500" height="450"/>')}`;

test('a picture that just misses the end of a page becomes smaller, and no other does', async () => {
  const page = await browser.newPage();
  const widthBelow = async (text: number) => {
    await page.setContent(`<!doctype html><style>body, p { margin: 0 } p { break-inside: avoid }</style>
      <div style="height: ${text}px"></div><p class="help-figure"><img src="${PICTURE}"><br><small>Caption</small></p>`);
    await page.evaluate(fitPictures);
    return page.evaluate(() => document.querySelector('img')!.width);
  };
  assert.equal(await widthBelow(400), 500);
  const fitted = await widthBelow(600);
  assert.ok(fitted > 350 && fitted < 400, `${fitted} pixels`);
  assert.equal(await widthBelow(800), 500);
});
