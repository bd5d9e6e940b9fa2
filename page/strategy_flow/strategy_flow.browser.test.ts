import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';

test('each node of the strategy flow tells its part of the form and leads to its page', async () => {
  const page = await openPage();
  /** Sets ticks and texts by their ids, redraws, and gives title, badge and chips of the nodes asked for. */
  const draw = (settings: Record<string, string | boolean>, ...titles: string[]) =>
    page.evaluate(
      ([values, wanted]) => {
        for (const [id, value] of Object.entries(values)) {
          const control = document.querySelector<HTMLInputElement>(`#${id}`)!;
          if (typeof value === 'boolean') control.checked = value;
          else control.value = value;
        }
        window.buildFlowchart();
        const nodes = [...document.querySelectorAll('.flow-node')].map((node) => {
          const text = (selector: string) =>
            [...node.querySelectorAll(selector)].map((part) =>
              part.querySelector('s') ? `-${part.textContent}-` : part.textContent,
            );
          const state = [...node.classList].slice(1).join(' ') || 'plain';
          return { title: text('strong')[0]!, rest: [state, ...text('.badge'), ...text('.flow-chip')].join(' | ') };
        });
        return wanted.map((title) => nodes.find((node) => node.title === title)!.rest);
      },
      [settings, titles] as const,
    );

  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-flowchart');
  });
  await page.waitForSelector('.flow-node');
  assert.equal(await page.locator('.flow-node').count(), 13);
  assert.deepEqual(
    await draw(
      { symbol: '<b>X&Y</b>' },
      'Market Data Feed',
      'Time Filter',
      'Risk Management',
      'Exit Conditions',
      'Manual Logic',
    ),
    [
      'active | Symbol: <b>X&Y</b> | Direction: BOTH | Mode: OnTick()',
      'disabled | OFF | -Sessions: London, New York-',
      'disabled | OFF | No risk protections enabled',
      'active | ON | BUY TP: 400 pts | BUY SL: 1600 pts | BUY exits: 1 | SELL exits: 1',
      'disabled | OFF | No manual code injected',
    ],
  );

  await page.evaluate(() => {
    window.addTimeWindow();
    window.addAdvCondition('sellExit');
    document.querySelector('#sellEntryConditions')!.replaceChildren();
  });
  const ticks = [
    'useRSI',
    'useParabolicSAR',
    'useWilliamsR',
    'useATR',
    'useOBV',
    'enableMaxDrawdown',
    'enableGridTrading',
  ];
  assert.deepEqual(
    await draw(
      {
        ...Object.fromEntries(ticks.map((id) => [id, true])),
        ...{ tradeLondonSession: false, tradeNewYorkSession: false, enableHedging: true, enableMaxPositions: true },
        ...{ tradeDirection: 'SELL', sellEntryManual: 'sellSignal = false;', manualOnInit: ' \n', buyTakeProfit: '0' },
      },
      ...['Time Filter', 'Indicators', 'BUY Entry', 'SELL Entry', 'Risk Management'],
      ...['Position & Grid', 'Auto Hedging', 'Exit Conditions', 'Manual Logic'],
    ),
    [
      'disabled | OFF | -Custom windows: 1-',
      'active | 8 active | MACD | Stochastic | RSI | ADX | SAR | Williams %R | +2 more',
      'disabled | BLOCKED | Direction: SELL only',
      'active | 0 rules | Manual code: Yes',
      'active | 1 active | DD Protect: 15%',
      'active | Limits + Grid | Max BUY: 3 | Max SELL: 3 | BUY grid tiers: 3 | SELL grid tiers: 3',
      'plain | ON | Method: Fixed Loss | BUY trigger: $100 | SELL trigger: $100',
      'active advanced | ON | BUY SL: 1600 pts | BUY exits: 1 | SELL exits: 1 | Advanced: 1',
      'plain | 1 injections | SELL Entry',
    ],
  );

  // What the EA lacks is struck through and not counted; what it does unasked is not off.
  await page.evaluate(() => {
    document.querySelector('#buyEntryConditions')!.replaceChildren();
    for (const choice of ['[name=tokyoAction][value=noTrade]', '#timeWindow1 [value=noTrade]'])
      document.querySelector<HTMLInputElement>(choice)!.checked = true;
  });
  assert.deepEqual(
    await draw(
      {
        ...{ tradeTokyoSession: true, tradeLondonSession: true, tradeDirection: 'BUY', buyTakeProfit: '400' },
        ...{
          enableMaxWeeklyLoss: true,
          enableMaxConsecutiveLosses: true,
          useBuySL: false,
          hedgingMethod: 'indicators',
        },
      },
      ...['Time Filter', 'BUY Entry', 'Risk Management', 'Auto Hedging', 'Exit Conditions'],
    ),
    [
      'plain | ON | Sessions: no Tokyo | -Sessions: London- | Custom windows: 1',
      'active | on every bar | No conditions defined',
      'active | 1 active | DD Protect: 15% | -Consec. Loss Pause: ON- | -Weekly Loss Limit: ON-',
      'plain | ON | -Method: Indicator Reversal- | BUY trigger: $100 | SELL trigger: $100',
      'active advanced | ON | BUY TP: 400 pts | -BUY SL: 1600 pts- | BUY exits: 1 | SELL exits: 1 | Advanced: 1',
    ],
  );

  // Whatever keeps the EA out of the market, or takes it out, is counted; news only where the EA knows some.
  await page.evaluate(() => {
    for (const choice of ['[name=tokyoAction][value=trade]', '#timeWindow1 [value=trade]'])
      document.querySelector<HTMLInputElement>(choice)!.checked = true;
    window.addCondition('buyEntry');
    window.addCondition('buyEntry');
  });
  const filters = { avoidNews: true, useAINewsCalendar: true, tradeTokyoSession: false, tradeLondonSession: false };
  assert.match((await draw(filters, 'Time Filter'))[0]!, /^disabled \| OFF \| .* \| -News filter: ON-$/);
  assert.deepEqual(
    await draw(
      {
        ...{ closeFridayPositions: true, tradeMonday: false, enableTrailingStop: true, enableBreakEven: true },
        ...{ enableBuyMaxHold: true, enableMaxWeeklyLoss: false, enableMaxConsecutiveLosses: false },
      },
      ...['Time Filter', 'Risk Management', 'Exit Conditions'],
    ),
    [
      'plain | ON | -Custom windows: 1- | Days off: Mon | Friday close: 22:00 | -News filter: ON-',
      'active | 2 active | DD Protect: 15% | BUY Max Hold: 240 min',
      'active advanced | ON | BUY TP: 400 pts | -BUY SL: 1600 pts- | Break-Even: ON | Trailing Stop: ON | BUY exits: 1 | SELL exits: 1 | Advanced: 1',
    ],
  );
  assert.equal(
    await page.getAttribute('.flow-node:has-text("BUY Entry") .badge', 'title'),
    'MACD Histogram (M5) > 0 AND\nMACD Histogram (M5) > 0',
  );

  await page.click('.flow-node:has-text("Auto Hedging")');
  assert.ok(await page.isVisible('#page-hedging'));

  // An import redraws the diagram, and so does a reset.
  await page.evaluate(() => window.applyConfig({ basic: { symbol: 'EURUSD' } }));
  assert.match((await page.textContent('#flowPipeline'))!, /Symbol: EURUSD/);
  assert.equal((await draw({}, 'Market Data Feed'))[0], 'active | Symbol: EURUSD | Direction: BUY | Mode: OnTick()');
  page.on('dialog', (dialog) => dialog.accept());
  await page.evaluate(() => {
    document.querySelector('#flowPipeline')!.replaceChildren();
    window.resetAllConfig();
  });
  await page.waitForSelector('.flow-node', { state: 'attached' });
});
