import type { Page } from 'playwright-core';
import type { SeatLine, SeatStatus } from '../../../../bridge/seat';
import type { Picture } from '../picture';

/** Opens "Run 24/7" while the seat reports something else than that it trades. */
async function open(page: Page, changes: Partial<SeatStatus> = {}): Promise<void> {
  await page.evaluate((given) => {
    Object.assign(window.sample.seat, given);
    window.seatOpen();
  }, changes);
  await page.waitForFunction(() => !document.querySelector('#seatBody')!.textContent!.startsWith('Loading'));
}

/** The card around an element. */
const cardOf = (element: string): string => `#seat .card:has(${element})`;

const LINE: SeatLine = {
  line: '10:28:50 GOLD1_PORTV7_ENG_1768473000000 (XAUUSD,M5): PF [S1-BOTH] BUY 0.10 lots at 2650.12',
  at: Date.UTC(2026, 0, 15, 10, 28, 50) / 1000,
};

async function askForCode(page: Page, purpose: 'move' | 'release'): Promise<void> {
  page.once('dialog', (question) => void question.accept());
  await page.evaluate((what) => {
    Object.assign(window.sample.seat, { sent_to: 't…r@example.com' });
    return window.seatAskCode(what);
  }, purpose);
}

export const PICTURES: Record<string, Picture> = {
  seat_topbar: {
    width: 860,
    height: 120,
    steps: (page) => page.waitForSelector('#seatTopDot:visible'),
    numbers: [['#seatTopbarBtn', 'below']],
  },
  seat_overview: {
    width: 860,
    goesOn: true,
    steps: (page) => open(page),
    numbers: [
      ['#seatPill > *', 'behind'],
      [`${cardOf('#seatEngines')} h2`, 'behind'],
      [`${cardOf('#seatLoginBtn')} h2`, 'behind'],
    ],
  },
  seat_engines: {
    width: 860,
    height: 900,
    goesOn: true,
    part: cardOf('#seatEngines'),
    numbers: [
      ['#seatAdd .section-title', 'inside'],
      ['label[for="seatSymbol"]', 'inside'],
      ['label[for="seatPeriod"]', 'inside'],
    ],
  },
  seat_end: {
    width: 440,
    goesOn: true,
    steps: (page) => askForCode(page, 'release'),
    part: cardOf('#seatCodeField'),
    numbers: [['#seatCodeField', 'inside']],
  },
  seat_get: {
    width: 860,
    steps: (page) => open(page, { ok: true, here: false }),
    part: cardOf('#seatGetBtn'),
    numbers: [['#seatGetBtn', 'behind']],
  },
  seat_move: {
    width: 860,
    goesOn: true,
    steps: (page) => askForCode(page, 'move'),
    part: '#seatCode',
    numbers: [['#seatCodeField', 'inside']],
  },
  seat_login: {
    width: 440,
    async steps(page) {
      await open(page, { status: { state: 'login_needed' }, cmds: [] });
      await page.fill('#seatAccount', '52001234');
      await page.fill('#seatServer', 'Northbridge-Live');
      await page.fill('#seatPassword', 'an example');
    },
    part: cardOf('#seatLoginBtn'),
    numbers: [
      ['#seatAccount', 'inside'],
      ['#seatServer', 'inside'],
      ['#seatPassword', 'inside'],
      ['#seatLoginBtn', 'behind'],
    ],
  },
  seat_activity: {
    width: 860,
    height: 1100,
    steps: (page) => open(page, { lines: [LINE] }),
    part: cardOf('#seatActivity'),
  },
};
