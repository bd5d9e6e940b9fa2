import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isWeekend, restsAtWeekends } from './market_hours';

test('the weekend lasts from Friday, 23:00 UTC, to Sunday, 20:00 UTC', () => {
  const cases = [
    [2, 22, 59, false],
    [2, 23, 0, true],
    [3, 12, 0, true],
    [4, 19, 59, true],
    [4, 20, 0, false],
  ] as const;
  for (const [day, hour, minute, expected] of cases)
    assert.equal(isWeekend(Date.UTC(2026, 0, day, hour, minute)), expected, `${day} ${hour}:${minute}`);
});

test('only known symbols rest at weekends, with what brokers add to them', () => {
  const resting =
    'EURUSD EURUSDm XAUUSD.std GOLD GOLDmicro US30.cash XAGUSD-ecn USDJPY# NAS100 XAUEUR ' +
    'US30Cash GER30 GER40 DAX40 WS30 DJ30 HK50 AUS200 UT100 SP500 SPX500 WTI US100Cash.m OILCash SpotCrude J225 USTECHCash';
  const trading =
    'BTCUSD ETHUSDm XAUUSDT XAUUSD.wknd GOLD24 EURUSDweekend XAUBTC SOLUSD AAPL Unheard ' +
    'US30CASHT US30Weekend US30Cash.wknd US30.WKND US30T BTCUSDCash EURUSD_OTC';
  for (const symbol of resting.split(' ')) assert.ok(restsAtWeekends(symbol), symbol);
  for (const symbol of ['', ...trading.split(' ')]) assert.ok(!restsAtWeekends(symbol), symbol);
});
