import { call } from '../../base/call';
import { button, card, notice, section } from '../../base/components';
import { type Html, html } from '../../base/html';
import type { TickId } from '../../strategy/all_controls';
import type { Side } from '../../strategy/sides';
import { featureWithPanel, field, fieldGrid, panel, ticks, UnitWord } from '../form';
import { remarksAt } from '../notices/remarks';

const NAMES = { buy: ['BUY', 'SELL'], sell: ['SELL', 'BUY'] } as const;

/** What the trigger and size mean. The texts change with the loss mode, so they stay out of the help badges. */
const live = (id: string, words: string) => html`<p class="hint" id="${id}">${words}</p>`;

function fixedLoss(side: Side): Html {
  const [own, losing] = NAMES[side];
  const mark = side === 'buy' ? '🟢' : '🔴';
  return section(
    `${mark} ${own} Hedge Configuration (triggers when ${losing} positions lose)`,
    html`<div class="fields">
      <div>${field(`${side}HedgeLossMode`)}${live(`${side}HedgeLossModeHint`, `Hedge fires when any one ${losing} trade drops by the trigger amount`)}</div>
      <div>${field(`${side}HedgeTriggerLoss`)}${live(`${side}HedgeTriggerHint`, `Open ${own} hedge when a ${losing} trade drops by this $`)}</div>
      <div>${field(`${side}HedgeLotSize`, { label: html`<span>${own} Hedge Size <span id="${side}HedgeLotLabel">(% of that trade lot)</span></span>` })}${live(`${side}HedgeLotHint`, '100% = same size as the triggering trade')}</div>
    </div>`,
  );
}

function exits(side: Side): Html {
  const [own] = NAMES[side];
  const opened = (name: string, by: TickId, body: Html) => panel(`${side}Hedge${name}`, { by }, body);
  return section(
    `${own} Hedge Exit Methods`,
    html`${ticks(
      `${side}HedgeExitOriginalClose`,
      `${side}HedgeExitFixedProfit`,
      `${side}HedgeExitProfitPercent`,
      `${side}HedgeExitIndicatorReversal`,
      `${side}HedgeExitTimeLimit`,
    )}
    ${opened(
      'TimeLimitSettings',
      `${side}HedgeExitTimeLimit`,
      fieldGrid(`${side}HedgeTimeLimitHours`, `${side}HedgeTimeLimitMinutes`, `${side}HedgeTimeLimitAction`),
    )}
    ${opened(
      'FixedProfitExit',
      `${side}HedgeExitFixedProfit`,
      html`<p class="hint"><strong>Fixed Profit Target:</strong> Close the ${own} hedge once it reaches this profit.</p>
        <div class="fields">${field(`${side}HedgeExitMinProfitFixed`)}${field(`${side}HedgeExitMinProfitPips`, { label: html`Or Min Profit in ${UnitWord}` })}</div>`,
    )}
    ${opened('PercentProfitExit', `${side}HedgeExitProfitPercent`, fieldGrid(`${side}HedgeExitProfitPercentValue`))}
    ${opened(
      'IndicatorExit',
      `${side}HedgeExitIndicatorReversal`,
      html`<p class="hint"><strong>Indicator Reversal:</strong> Close the ${own} hedge when the indicators turn and the minimum profit is reached.</p>
        <div class="fields">
          ${field(`${side}HedgeExitStrategyType`)}
          ${panel(`${side}HedgeSimpleStrategy`, { by: `${side}HedgeExitStrategyType`, values: ['simple'] }, field(`${side}HedgeExitIndicator`))}
          ${field(`${side}HedgeExitMinProfit`)}
        </div>
        ${panel(
          `${side}HedgeAdvancedStrategy`,
          { by: `${side}HedgeExitStrategyType`, values: ['advanced'] },
          html`<p class="remark when-empty">Without a condition, indicators never close a ${own} hedge.</p>
            <div class="row-list hedge-exits" id="${side}HedgeExitConditions"></div>
            <div class="row-add">
              ${button(`+ Add ${own} Hedge Exit Condition`, { action: call('addCondition', `${side}HedgeExit`) })}
              ${remarksAt(`${side}HedgeExit`)}
            </div>`,
        )}`,
    )}`,
  );
}

/** Every method hedges with the figures of the fixed losses. */
const configuration = () => html`
  ${remarksAt('hedging')}
  ${fieldGrid('hedgingMethod')}
  ${section(
    'Fixed Loss Hedging',
    html`<p class="hint"><strong>Trigger loss:</strong> the loss, in the account's currency, at which the hedge opens. <strong>Loss mode:</strong> the floating loss of a single trade, or the cumulative loss of all open trades of that side. <strong>Hedge size:</strong> percent of the triggering trade's lot, or in cumulative mode of the total open lot of the losing side.</p>
      ${fixedLoss('buy')}${fixedLoss('sell')}`,
  )}
  ${panel(
    'indicatorHedging',
    { by: 'hedgingMethod', values: ['indicators', 'both'] },
    section(
      'Indicator Reversal Hedging',
      html`<p class="hint">Uses the figures above: a hedge opens at half the trigger loss of a single trade. With Both Methods, a side with the cumulative loss mode gets no such hedge.</p>
        ${fieldGrid('buyHedgeIndicator', 'sellHedgeIndicator')}`,
    ),
  )}
  ${section('⚙️ Hedge Scope', html`${field('hedgeIncludeGrid')}${field('hedgeIncludeGridInCumulative')}`)}`;

export const hedgingPage = (): Html => html`
${card({
  title: 'Auto Hedging Configuration',
  note: 'Auto hedging opens a counter-trade when a trade moves against you by a defined threshold. Example: a BUY trade drops $100 and a SELL hedge is opened.',
  body: html`${notice('Needs a broker account that permits hedging. Not available on FIFO-regulated US accounts.', 'amber')}
    ${featureWithPanel('enableHedging', 'hedgingSettings', configuration())}`,
})}
${card({
  title: 'Hedge Exit Strategy',
  body: featureWithPanel(
    'enableHedgeExit',
    'hedgeExitSettings',
    html`<p class="remark">A hedge that has closed opens again while its trade still loses the trigger amount. Each time it pays the spread anew.</p>
      ${exits('buy')}${exits('sell')}`,
  ),
})}`;
