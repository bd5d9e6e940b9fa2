import { call } from '../../base/call';
import { button, cardGrid, field, fields, input, select } from '../../base/components';
import { type Html, html } from '../../base/html';
import { tipOf } from '../../tips';
import { chartCard, emptyCard } from '../report_cards';
import { explain, testPage } from './robustness';

export const walkForwardPage = (): Html =>
  testPage({
    id: 'wf',
    title: 'Walk-Forward Analysis — did it keep working, period after period?',
    about: html`
      ${explain('What this is:', html`The test is cut into equal periods in time order. The first period is the starting point; every later period is then measured on its own and against everything that came before it. It answers <em>“did the same settings keep making money period after period, or did the result come from one good stretch?”</em>`)}
      ${explain('What this is not:', 'It does not re-tune the settings before each period — a trade list alone cannot do that. To re-tune on one date range and test on the next, use the Strategy Lab: optimise on the earlier dates, then run a backtest of the chosen settings on the later dates and load it here.')}
      <p>A strategy with a real edge is profitable in most periods, with a profit factor that holds up. A result that comes from one or two periods, or that fades in the most recent one, should not be trusted at its headline figure.</p>`,
    settings: fields(
      field({
        label: 'Periods',
        for: 'wf-folds',
        tip: tipOf('wf-folds'),
        control: input({ id: 'wf-folds', type: 'number', value: 6, min: 3, max: 12, step: 1 }),
      }),
      field({
        label: 'Split by',
        for: 'wf-by',
        tip: tipOf('wf-by'),
        control: select({
          id: 'wf-by',
          value: 'time',
          list: [
            ['time', 'Equal time'],
            ['trades', 'Equal number of trades'],
          ],
        }),
      }),
    ),
    run: button('▶ Run Walk-Forward', { kind: 'primary', action: call('runWalkForward') }),
    results: html`
      ${emptyCard('Consistency Verdict', 'wf-verdict')}
      ${emptyCard('Period by Period', 'wf-table')}
      ${cardGrid(
        chartCard('Net per Period', 'wf-net-chart', 'Net profit of each period'),
        chartCard('Equity Curve by Period', 'wf-equity-chart', 'Running profit, coloured by period'),
      )}`,
  });
