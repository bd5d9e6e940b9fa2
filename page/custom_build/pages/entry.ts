import { type Html, html } from '../../base/html';
import { conditionCard } from './condition_card';

export const entryPage = (): Html => html`
${conditionCard({
  list: 'buyEntry',
  note: 'A BUY trade opens when the conditions hold, joined by their AND and OR, and no other BUY is open. Each condition compares an indicator value against a threshold or another value.',
  codeNote: html`<strong>Write actual MQL5 code only.</strong> Plain English causes compile errors. Use <code>buySignal = false;</code> to cancel the signal.`,
  example:
    '// No BUY while the spread is above 40 points: $0.40 on gold with two decimals\nif(SymbolInfoInteger(TradeSymbol, SYMBOL_SPREAD) > 40)\n   buySignal = false;',
})}
${conditionCard({
  list: 'sellEntry',
  note: 'A SELL trade opens when the conditions hold, joined by their AND and OR, and no other SELL is open.',
  codeNote: html`<strong>Write actual MQL5 code only.</strong> Use <code>sellSignal = false;</code> to cancel the signal.`,
  example:
    '// No SELL in the first minute of a bar\nif(TimeCurrent() < iTime(TradeSymbol, PERIOD_M5, 0) + 60)\n   sellSignal = false;',
})}`;
