/**
 * The application as its pictures show it: a signed-in trader with two terminals, a few builds and invented names, at a
 * fixed time. Tests can open it too.
 */
import type { Browser, Page } from 'playwright-core';
import { openPageIn, type PageOptions, SETTLED } from '../testing/browser';
import { BUILDS, hostScript } from './host';

const NOW = Date.UTC(2026, 0, 15, 10, 30);

const build = (uid: string, engine: string, slug: string, name: string, day: number) => ({
  build_uid: uid,
  mode: engine ? 'engine' : 'custom',
  engine,
  slug,
  ea_name: `${name}.zip`,
  symbol: engine ? '' : 'XAUUSD',
  created: new Date(Date.UTC(2026, 0, day, 9, 12)).toISOString(),
});

const LEDGER = [
  build(BUILDS.gold1, 'v7', 'GOLD1', 'GOLD1_PORTV7_ENG_1768473000000', 15),
  build(BUILDS.gold2, 'v3', 'GOLD2', 'GOLD2_AIV3_ENG_1768386600000', 14),
  build(BUILDS.gold3, 'v5', 'GOLD3', 'GOLD3_V5VRAX_ENG_1768300200000', 13),
  build(BUILDS.trend, '', 'TREND', 'TREND_XAUUSD', 12),
];

/** What the build service answers: no price files, and a small file for each build. */
const SERVICE = {
  '/data-list': { ok: true, files: [] },
  '/compile': { success: true, bundle: btoa('an example'), build_uid: 'u-4', manifest: { build_uid: 'u-4' } },
};

export const openSample = (browser: Browser, options: PageOptions = {}): Promise<Page> =>
  openPageIn(browser, {
    now: NOW,
    before: hostScript,
    service: SERVICE,
    ...options,
    storage: {
      ...SETTLED,
      qv_ilg_intro_seen_v1: '1',
      ulvr_qvx_build_ledger: JSON.stringify(LEDGER),
      ...options.storage,
    },
  });
