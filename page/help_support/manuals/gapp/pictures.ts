import type { Page } from 'playwright-core';
import type { Picture } from '../picture';

const show = (id: string) => (page: Page) => page.evaluate((name) => window.showPage(name), id);

export const PICTURES: Record<string, Picture> = {
  app_layout: {
    width: 860,
    steps: (page) => page.evaluate(() => window.setMode('custom')),
    numbers: [
      ['.topbar-actions', 'before'],
      ['.crumb .switcher', 'behind'],
      ['.sidebar-title', 'inside'],
      ['#generateEaBtn', 'below'],
    ],
  },
  it_setup: {
    width: 860,
    height: 900,
    async steps(page) {
      await page.evaluate(() => {
        window.setMode('it');
        window.itSetStyle('v4');
      });
      await page.fill('#eaSlugIT', 'GOLD2');
    },
    numbers: [
      ['#eaSlugIT', 'inside'],
      ['[data-it-card2="v4"] [data-eng-input="Inp_V3_RK_RiskPct"]', 'before'],
    ],
  },
  my_builds: {
    width: 676,
    steps: (page) => page.evaluate(() => window.qvMyBuildsOpen()),
    part: '#myBuilds .dialog-panel',
  },
  live_run: { width: 860, stage: 'trading day' },
  // Without the result: invented prices say nothing about the engine.
  lab: { width: 860, height: 768, stage: 'backtest' },
  anl_overview: { width: 860, stage: 'report' },
  deep: {
    width: 860,
    goesOn: true,
    async steps(page) {
      await show('anl-page-deep')(page);
      await page.click('#btn-run-deep');
      await page.waitForFunction(() => window.SIM.originalStats !== null);
    },
  },
  blueprint: { width: 860, goesOn: true, steps: show('anl-page-strategy') },
  simulator: {
    width: 860,
    goesOn: true,
    async steps(page) {
      await show('anl-page-simulator')(page);
      await page.getByRole('switch', { name: 'Hour Blocks' }).click();
    },
  },
  flow: {
    width: 860,
    stage: 'strategy',
    async steps(page) {
      // Without this, the diagram's lines would move for ever.
      await page.emulateMedia({ reducedMotion: 'reduce' });
      await show('page-flowchart')(page);
    },
  },
};
