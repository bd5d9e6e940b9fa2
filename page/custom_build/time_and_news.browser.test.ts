import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Route } from 'playwright-core';
import { openPage } from '../../tools/testing/browser';
import { openForms } from '../strategy/testing/open_forms';
import { chooseEvents } from './news_calendar';

const event = (name: string) => ({
  name,
  date: '2026.01.09',
  time: '13:30',
  dateTime: '2026.01.09 13:30',
  currency: 'USD',
  impact: 'High',
});

test('events are chosen by the words of their names, in the order of the calendar', () => {
  const names = ['Core CPI m/m', 'CPIH y/y', 'Non-Farm Employment Change', 'Nonfarm Payrolls', 'GDP q/q'];
  const cases: [patterns: RegExp[], count: number, chosen: number[]][] = [
    [[], 3, [0, 1, 2]],
    [[/\bcpi\b/i], 10, [0]],
    [[/\bgdp\b/i, /non-?farm/i], 2, [2, 3]],
  ];
  for (const [patterns, count, chosen] of cases)
    assert.deepEqual(
      chooseEvents(names.map(event), patterns, count).map(({ name }) => name),
      chosen.map((n) => names[n]),
    );
});

test('time windows are numbered on, and each has a choice of its own', async () => {
  const page = await openPage();
  const rows = await page.evaluate(() => {
    window.addTimeWindow();
    document.querySelector<HTMLElement>('#timeWindow1 .row-remove')!.click();
    window.addTimeWindow();
    window.addTimeWindow();
    document.querySelector<HTMLElement>('#timeWindow3 [value=noTrade]')!.click();
    return [...document.querySelectorAll('#customTimeWindows .condition-row')].map((row) => [
      row.querySelector('.row-title')!.textContent,
      ...[...row.querySelectorAll<HTMLInputElement>('[type=number], :checked')].map(({ value }) => value),
    ]);
  });
  assert.deepEqual(rows, [
    ['Window 2', '11', '30', '13', '0', 'trade'],
    ['Window 3', '11', '30', '13', '0', 'noTrade'],
  ]);
});

test('a time that no clock shows is a fault, midnight as 24:00 is none', async () => {
  const page = await openForms();
  const cases: [times: number[], faults: string[]][] = [
    [[23, 59, 24, 0], []],
    [[24, 0, 6, 30], []],
    [
      [25, 0, 13, 60],
      ['"Start Hour" cannot be above 24.', '"End Min" cannot be above 59.'],
    ],
    [
      [8, 75, 24, 30],
      ['"Start Min" cannot be above 59.', '"End Min" has to be 0 where the hour is 24.'],
    ],
  ];
  for (const [times, expected] of cases) {
    const found = await page.evaluate(([startHour, startMin, endHour, endMin]) => {
      window.applyConfig({ time: { customWindows: [{ startHour, startMin, endHour, endMin, action: 'noTrade' }] } });
      return window.forms.readStrategy().faults.map(({ brief }) => brief);
    }, times);
    assert.deepEqual(found, expected, times.join());
  }
});

test('each outcome of a news fetch shows its line, and only a full answer replaces the list', async () => {
  const page = await openPage();
  const waiting: Route[] = [];
  let arrived = () => {};
  await page.route('**/news-calendar?*', (route) => {
    waiting.push(route);
    arrived();
  });
  const headers = { 'access-control-allow-origin': '*' };
  const press = async () => {
    const request = new Promise<void>((resolve) => (arrived = resolve));
    await page.evaluate(() => void window.fetchNewsCalendar());
    await request;
    return waiting.pop()!;
  };
  const line = page.locator('#newsCalendarMessage');
  const says = (text: string) =>
    page.waitForFunction((want) => document.querySelector('#newsCalendarMessage')!.textContent === want, text);
  const kept = () => page.evaluate(() => window.fetchedNewsEvents.map(({ name }) => name));
  await page.clock.install();

  const full = await press();
  assert.match(full.request().url(), /\?currency=USD$/);
  const events = [event('CPI <b>m/m</b>'), event('Retail Sales'), event('FOMC Minutes')];
  await full.fulfill({ headers, json: { events } });
  await says('✅ Successfully fetched 2 news events!');
  assert.deepEqual(await kept(), ['CPI <b>m/m</b>', 'FOMC Minutes']);
  assert.match(
    (await page.textContent('#newsEventsList'))!,
    /^1\. CPI <b>m\/m<\/b>2026\.01\.09 13:30 GMT \| USD \| Impact: High2\. FOMC/,
  );

  await (await press()).fulfill({ headers, json: { events: [event('Retail Sales')] } });
  await says('⚠️ No events found. Please try again or use manual method.');
  await (await press()).fulfill({ headers, body: '<h1>Sign in to the hotel</h1>' });
  await says('❌ Error: The service sent something else than a calendar.');
  await press();
  await page.clock.runFor(25_000);
  await says('❌ Error: no answer within 25 s');
  await (await press()).fulfill({ headers, status: 502, body: 'bad gateway' });
  await says('❌ Error: Calendar request failed: 502');
  assert.ok(await page.evaluate(() => document.querySelector<HTMLElement>('#newsCalendarResults')!.hidden));
  await page.clock.runFor(3000);
  assert.equal(await line.textContent(), '⚠️ Auto-fetch failed. Please use manual method or try again.');

  // What a failed or slow fetch still has to say no longer counts once a new one runs.
  await (await press()).fulfill({ headers, status: 401, json: { error: 'No calendar today' } });
  await says('❌ Error: No calendar today');
  const slow = await press();
  const last = await press();
  await last.fulfill({ headers, json: { events: [event('GDP q/q')] } });
  await says('✅ Successfully fetched 1 news events!');
  await slow.fulfill({ headers, json: { events } }).catch(() => {});
  await page.clock.runFor(5000);
  assert.equal(await line.textContent(), '✅ Successfully fetched 1 news events!');
  assert.deepEqual(await kept(), ['GDP q/q']);
});
