import assert from 'node:assert/strict';
import { test } from 'node:test';
import { plain } from '../../report_analysis/testing/plain';
import { results, trades } from '../../report_analysis/testing/sample_trades';
import type { Summary, Trade } from '../../report_analysis/types';
import { wholeTest } from './figures';
import { headlineFindings, headlineTiles, scoreText } from './sections/headline';
import { holdingTimeSection } from './sections/holding_time';
import { hoursSection } from './sections/hours';
import { weekdaysSection } from './sections/weekdays';
import { winsAndLossesSection } from './sections/wins_and_losses';

function analysed(list: readonly Trade[], summary: Partial<Summary> = {}) {
  const found = wholeTest(list, summary);
  return {
    score: scoreText(found),
    tiles: plain(headlineTiles(found, list)),
    headline: plain(headlineFindings(found, list, summary)),
    sizes: plain(winsAndLossesSection(list, found)),
    holding: plain(holdingTimeSection(list)),
    hours: plain(hoursSection(list)),
    weekdays: plain(weekdaysSection(list)),
  };
}

test('a losing holding time is named with the hours of its losses', () => {
  const { score, headline, holding, sizes } = analysed(
    trades([
      { pnl: 300, hold_min: 120 },
      { pnl: -50, hold_min: 29 },
      { pnl: -150, hold_min: 29 },
      { pnl: 0, hold_min: 30 },
      { pnl: 20, hold_min: 5 },
    ]),
  );
  assert.equal(score, 'PF 1.60 · 40.0% wins');
  assert.match(
    headline,
    /Net \+\$120 from 5 trades\. 40\.0% of them won, with an average win of \$160 against .* of \$100\./,
  );
  assert.match(headline, /needs 30\.8% winners to break even, so it has a margin of 9\.2 points\./);
  assert.match(
    headline,
    /held over 2 hours made \+\$300 \(1 trades\), while trades held under 30 minutes lost \$180 \(3 trades\)\./,
  );
  assert.match(
    holding,
    /Win Rate &lt;30 min 33\.3% 3 trades -\$180 .*30–120 min 0% 1 trades \$0\.00 .*&gt;2 hrs 100% 1 trades \+\$300/,
  );
  assert.match(
    holding,
    /\(-\$180 over 3 trades\)\. Its losses were largest in the hours 02:xx \(-\$150\) , 01:xx \(-\$50\)/,
  );
  assert.match(sizes, /0\.63 times the average win\. With 40\.0% .* below 1\.00\. It is below it, by 0\.38\./);
});

test('the whole test has the net of the report and the winners of its trades', () => {
  const list = trades([{ pnl: 100, partials: 2 }, { pnl: -40 }]);
  const summary = { total_trades: 3, profit_trades: '2 (66.67%)', net_profit: 55, profit_factor: 2.1, sharpe: 1.5 };
  const { score, tiles, headline } = analysed(list, summary);
  assert.equal(score, 'PF 2.50 · 50.0% wins');
  assert.match(
    tiles,
    /Net Profit \+\$55 2 trades .* Average Win \$100 1 winning .* -\$40 1 losing trades Sharpe Ratio 1\.50/,
  );
  assert.match(headline, /each of its 3 exits as a trade\. They closed 2 positions/);
});

test('half of the account, lost on the way, stands before the praise of its trades', () => {
  const { headline } = analysed(results(10, -5), { rel_dd_eq: '50.00% (600.00)' });
  assert.match(headline, /from 2 trades\. .* High risk: the equity fell by 50\.0% on the way\. .*break even/);
});

test('a test that only won, and one that never traded', () => {
  const won = analysed(results(10, 20));
  assert.equal(won.score, 'PF ∞ · 100% wins');
  assert.match(won.sizes, /Average loss ÷ average win — Not enough wins and losses to compare/);
  assert.doesNotMatch(won.headline, /break even/);
  const none = analysed([]);
  assert.equal(none.score, 'PF 0.00 · 0% wins');
  assert.match(none.tiles, /Largest Loss \$0\.00/);
  assert.match(none.hours, /No hour with at least 5 trades shows a net loss\..*shows a net profit\./);
  assert.match(none.weekdays, /Sell trades \$0\.00 0 trades · — winners/);
});

test('an hour counts from five trades on, and in every session that it belongs to', () => {
  const at = (hour: number, ...pnls: number[]) => pnls.map((pnl) => ({ hour, pnl }));
  const { hours } = analysed(
    trades([...at(7, -1, -1, -1, -1, -1), ...at(8, -99, -99, -99, -99), ...at(20, 5, 5, 5, 5, 5)]),
  );
  assert.match(hours, /1 of the 2 hours with at least 5 trades shows a net loss , -\$5 together: 07:xx\. /);
  assert.match(hours, /Tokyo \/ Asian P&amp;L -\$401 Trades 9 · WR 0% London Open P&amp;L -\$401 Trades 9/);
});

test('price moves are drawn from twenty trades of one symbol on, when they differ', () => {
  const bars = (list: readonly Trade[], summary = {}) =>
    winsAndLossesSection(list, wholeTest(list, {}), summary).text.match(/<i /g)?.length ?? 0;
  const moving = (count: number, step: number) =>
    trades(Array.from({ length: count }, (_, at) => ({ move: at * step })));
  assert.deepEqual([bars(moving(19, 1)), bars(moving(20, 0)), bars(moving(20, 1))], [0, 0, 30]);
  assert.equal(bars(moving(20, 1), { _severalSymbols: true }), 0);
});
