/**
 * Ways through the application on which all its captions come up. Everything that the document holds from the start is
 * seen at the first look; a walk is for what is drawn later: rows, results, dialogs.
 */
import type { Browser, Page } from 'playwright-core';
import { PAGES } from '../../page/app_shell/pages';
import { openSample } from '../sample/open';
import { STAGES } from '../sample/stages';

type Look = (page: Page) => Promise<void>;
type Walk = (browser: Browser, look: Look) => Promise<void>;

async function open(browser: Browser): Promise<Page> {
  const page = await openSample(browser);
  page.on('dialog', (dialog) => void dialog.accept());
  return page;
}

const showAll = (page: Page, sidebar: 'generator' | 'analyser'): Promise<void> =>
  page.evaluate(
    (ids) => {
      for (const id of ids) window.showPage(id);
    },
    PAGES.filter((row) => row.sidebar === sidebar).map(({ id }) => id),
  );

/** One row of each kind, then the written source. */
const customBuild: Walk = async (browser, look) => {
  const page = await open(browser);
  await look(page);
  await page.evaluate(() => {
    window.setMode('custom');
    const adds = [...document.querySelectorAll<HTMLElement>('.ps button')].filter((button) =>
      /^\W*add /i.test(button.textContent!),
    );
    for (const button of adds) button.click();
    document.querySelector<HTMLInputElement>('#eaSlug')!.value = 'EXAMPLE';
  });
  await showAll(page, 'generator');
  await look(page);
  await page.evaluate(() => void window.doGenerate());
  await look(page);
};

/** From the preset to the engine in the terminal. */
const readyEngine: Walk = async (browser, look) => {
  const page = await open(browser);
  await page.evaluate(() => window.setMode('it'));
  await page.fill('#eaSlugIT', 'GOLD1');
  await page.evaluate(() => void window.doGenerateEngine());
  await look(page);
  await page.click('#engBuildEngineBtn');
  await page.waitForSelector('#install-start:visible');
  await look(page);
  await page.click('#install-start');
  await page.waitForSelector('#install-end:visible');
  await look(page);
};

const analyser: Walk = async (browser, look) => {
  const page = await open(browser);
  await STAGES.analysed(page);
  await showAll(page, 'analyser');
  await look(page);
};

const running: Walk = async (browser, look) => {
  const page = await open(browser);
  await STAGES['trading day'](page);
  await page.evaluate(() => window.qvMyBuildsOpen());
  await look(page);
  await page.evaluate(() => window.seatOpen());
  await page.waitForSelector('#seatFacts:not(:empty)');
  await look(page);
};

export const WALKS: Walk[] = [customBuild, readyEngine, analyser, running];
