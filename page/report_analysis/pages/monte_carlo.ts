import { call } from '../../base/call';
import { button, cardGrid, field, fields, input, select } from '../../base/components';
import { type Html, html } from '../../base/html';
import { tipOf } from '../../tips';
import { METHODS, type MethodKey, SIZINGS } from '../figures/monte_carlo';
import { chartCard, emptyCard } from '../report_cards';
import { explain, testPage } from './robustness';

const methodList = (Object.keys(METHODS) as MethodKey[]).map((key) => [key, METHODS[key].label] as const);

export const monteCarloPage = (): Html =>
  testPage({
    id: 'mc',
    title: 'Monte Carlo Simulation — how different could the result have been?',
    about: html`
      ${explain('What this is:', 'This test builds thousands of alternative versions of your backtest from your existing closed trades — drawn again at random, reordered, with some left out, or with extra cost — and shows the range of net results and drawdowns they produce. It tells you how much of the headline result you can count on, and how deep a drawdown to plan for.')}
      ${explain('What this is not:', 'It does not re-run your strategy against different historical price data — it works on the results of the trades you loaded. For a price-based test, use the Strategy Lab page, which has a built-in backtesting engine.')}
      <p>Each method asks a different question. The results show the 5th, 50th and 95th percentile outcomes, with your backtest marked in yellow — a wide range means the result depends on luck, a narrow one means it is stable.</p>`,
    settings: html`${fields(
      field({
        label: 'Simulations',
        for: 'mc-sims',
        tip: tipOf('mc-sims'),
        control: input({ id: 'mc-sims', type: 'number', value: 1000, min: 100, max: 10000, step: 100 }),
      }),
      field({
        label: 'Method',
        for: 'mc-method',
        tip: tipOf('mc-method'),
        control: select({ id: 'mc-method', list: methodList, value: 'resample' }),
      }),
      field({
        label: 'Position sizing',
        for: 'mc-sizing',
        tip: tipOf('mc-sizing'),
        control: select({ id: 'mc-sizing', list: SIZINGS, value: 'auto' }),
      }),
      field({
        label: 'Extra cost, up to (% of average trade size)',
        for: 'mc-cost',
        tip: tipOf('mc-cost'),
        id: 'mc-cost-field',
        class: 'wide-field',
        hidden: true,
        control: input({ id: 'mc-cost', type: 'number', value: 10, min: 0, max: 100, step: 1 }),
      }),
    )}
      <p id="mc-hint" class="hint">${METHODS.resample.hint}</p>`,
    run: button('▶ Run Monte Carlo', { kind: 'primary', action: call('runMonteCarlo') }),
    results: html`
      ${emptyCard('Robustness Verdict', 'mc-verdict')}
      ${cardGrid(
        chartCard('Net Profit Distribution', 'mc-net-chart', 'Number of simulations by net profit'),
        chartCard('Max Drawdown Distribution', 'mc-dd-chart', 'Number of simulations by maximum drawdown'),
      )}
      ${chartCard('Equity Curves (50 simulations and your backtest)', 'mc-paths-chart', 'Running profit of 50 simulations and of the backtest', { height: 300 })}
      ${emptyCard('Percentile Summary', 'mc-table')}`,
  });
