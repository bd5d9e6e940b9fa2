import { card } from '../../base/components';
import { type Html, html } from '../../base/html';
import { brokerPoints, featureWithPanel, fieldGrid } from '../form';
import { remarksAt } from '../notices/remarks';
import { conditionCard } from './condition_card';

const codeNote = (side: string) =>
  html`Add custom MQL5 code for additional ${side} exit conditions. Use <code>exitSignal = false;</code> to prevent exit.`;

export const exitPage = (): Html => html`
${conditionCard({
  list: 'buyExit',
  note: 'The BUY trade closes when the conditions hold, joined by their AND and OR. TP/SL will still close trades even without conditions set here.',
  codeNote: codeNote('BUY'),
  example:
    '// Hold the trade for at least ten minutes\nif(TimeCurrent() < PositionGetInteger(POSITION_TIME) + 600)\n   exitSignal = false;',
})}
${conditionCard({
  list: 'sellExit',
  note: 'The SELL trade closes when the conditions hold, joined by their AND and OR.',
  codeNote: codeNote('SELL'),
  example:
    '// Leave before the daily break\nif(TimeToString(TimeCurrent(), TIME_MINUTES) >= "22:45")\n   exitSignal = true;',
})}
${card({
  title: 'Break-Even Stop Loss',
  note: html`Moves the stop loss to the entry price once the trade has earned enough. If price turns back, the trade ends at about zero; where price jumps past the stop, it still loses. ${brokerPoints}`,
  body: featureWithPanel(
    'enableBreakEven',
    'breakEvenSettings',
    html`${fieldGrid('breakEvenActivatePts', 'breakEvenBufferPts')}
      <p class="hint">Buffer adds a small cushion above entry to account for spread. Set 0 for exact break-even.</p>
      ${remarksAt('breakEven')}`,
  ),
})}
${card({
  title: 'Trailing Stop (Point-Based)',
  note: html`Keeps the stop loss at a fixed distance behind price, independent of the candle-monitoring trailing. ${brokerPoints}`,
  body: featureWithPanel(
    'enableTrailingStop',
    'trailingStopSettings',
    html`${fieldGrid('trailingActivatePts', 'trailingDistancePts')}
      <p class="hint">Trail Distance: how far behind current price the SL follows. Smaller = tighter trail.</p>
      ${remarksAt('trailing')}`,
  ),
})}`;
