/** Inputs of the two portfolio engines that belong to no single book. Each card lists its own choice of them. */
import { html } from '../../base/html';
import { number, onOff, type Row, text, under, unused } from './model';

/** Rows of the P1 books. They have no effect while only the four momentum books trade. */
const p1 = (...rows: Row[]): Row[] => under('!V6_FourBooks_On', ...rows);

const noBook = (name: string, ...rows: Row[]): Row[] =>
  unused(`${name} is not among the books of this engine.`, ...rows);

const BOOK_RISKS = [...[1, 2, 3, 4, 5, 6].map((book) => `Bk${book}_RiskPct`), 'SMirror_S6RiskPct'];

const INPUTS: readonly Row[] = [
  text('TradeSymbolInp', '', 'Symbol', 'auto — chart symbol'),
  {
    ...number('LotSize', '0.10', 'Fixed lot', 'lots'),
    needs: `RiskPerTradePct=0|RiskPerTradePct<0 RiskPerTradePct=0|${BOOK_RISKS.map((name) => `${name}=0`).join('|')}`,
    when: 'Takes effect for books whose risk percent is 0.',
  },
  // Below 0, each book has a risk of its own.
  { ...number('RiskPerTradePct', '-1.0', 'Risk for all books', '%'), min: '-1' },
  number('BookBaseEquity', '0.0', 'Equity for sizing'),
  number('SlippagePoints', '50', 'Accepted slippage', 'pts'),

  number('MaxDDGuardPct', '15.0', 'Floor below top equity', '%'),
  ...under(
    'MaxDDGuardPct>0',
    number('GuardBufferFrac', '0.5', 'Trades shrink in the last', '×'),
    ...under('GuardBufferFrac>0', number('GuardProbeFrac', '0.05', 'Smallest size there', '×')),
    number('GuardFlattenMarginPct', '0.75', 'Close all this far above it', '%'),
    number('GuardRearmHystPct', '1.0', 'Resume this far above that', '%'),
  ),
  number('WarmupStartFrac', '0.4', 'Size of the first trades', '×'),
  ...under('WarmupStartFrac<1', {
    ...number('WarmupCushionPct', '1.0', 'Full size from a profit of', '%'),
    max: '1000', // A profit can exceed 100 %.
  }),

  onOff('StrictSymbolGuard', true, 'Trade gold only'),
  onOff('ShowStatus', true, 'Status panel on the chart'),
  text('TradeCommentTag', '', 'Text in trade comments', 'none'),

  onOff('GOV_BandsOn', true, 'Bands for each book'),
  ...under(
    'GOV_BandsOn',
    number('GOV_ReducePct', '3.0', 'Smaller trades at a drawdown of', '%'),
    number('GOV_HaltPct', '8.0', 'No new trades at a drawdown of', '%'),
    number('GOV_ReduceFrac', '0.5', 'Size of the smaller trades', '×'),
  ),

  onOff('C2_S6_AroonDn_On', true, 'S6 buys: M30 Aroon Down'),
  ...under('C2_S6_AroonDn_On', number('C2_S6_AroonDn_Max', '78', 'Aroon Down below')),
  onOff('C2_S4_MACD_On', true, 'S4 buys: M30 MACD'),
  onOff('C2_S2Sell_STH1_On', true, 'S2 sells: H1 SuperTrend down'),
  onOff('C2_S2Buy_RVIH1_On', true, 'S2 buys: H1 vigor index'),
  ...under('C2_S2Buy_RVIH1_On', number('C2_S2Buy_RVIH1_Min', '-0.04', 'Vigor index above')),

  onOff('Adopt_On', true, 'Adopted entry rows'),
  ...under(
    'Adopt_On',
    number('A_S5_PlusDIMax_M30', '34.856254', 'S5 buys: M30 +DI below'),
    ...p1(number('A_P1S1_PlusDIMax_H1', '33.858107', 'P1S1 buys: H1 +DI below')),
  ),
  onOff('XG_On', true, 'Extreme guards'),
  ...under(
    'XG_On',
    number('XG_S2Buy_SwingMax_H1', '9.75', 'S2 buys: H1 swing distance below', 'ATR'),
    number('XG_S2Sell_FisherMin_M30', '-2.7', 'S2 sells: M30 Fisher above'),
    ...p1(number('XG_P1S2_PlusDIMin_M30', '6.0', 'P1S2 sells: M30 +DI above')),
    number('XG_SwingPeriod', '14', 'Swing points: ATR over', 'bars'),
    number('XG_SwingZk', '3.0', 'Swing points: turn of', 'ATR'),
    number('XG_SwingLookback', '2000', 'Swing points: search', 'bars'),
  ),

  onOff('XZ_On', true, 'Zone block'),
  ...under(
    'XZ_On',
    onOff('XZ_S2Sell_On', true, 'Guards S2 sells'),
    onOff('XZ_SellRSI_On', true, 'RSI counts for sells'),
    number('XZ_SellWPR_M5', '-80.0', 'No sells at Williams %R up to'),
    number('XZ_SellStoch_M5', '20.0', 'No sells at a stochastic up to'),
    ...under('XZ_SellRSI_On', number('XZ_SellRSI_M5', '30.0', 'No sells at an RSI up to')),
    ...p1(
      onOff('XZ_P1S2_On', true, 'Guards P1S2 sells'),
      onOff('XZ_P1S1Buy_On', true, 'Guards P1S1 buys'),
      ...under(
        'XZ_P1S1Buy_On',
        number('XZ_BuyRSI_M5', '78.0', 'No buys at an RSI from'),
        number('XZ_BuyStoch_M5', '88.0', 'No buys at a stochastic from'),
        number('XZ_BuyWPR_M5', '-12.0', 'No buys at Williams %R from'),
      ),
    ),
  ),

  onOff('SmartExitST_On', true, 'Exit on a SuperTrend turn'),
  onOff('S2BuyRevExit_On', false, 'S2 buys: exit on reversal'),
  onOff('FillAnchor_On', true, 'Distances from the real fill'),
  ...p1(
    onOff('P1WickGate_On', true, 'P1 books: wick gate'),
    ...under('P1WickGate_On', number('P1WickGate_Pts', '250', 'No entry after a wick of', 'pts')),
  ),
  onOff('QuoteGuard_On', true, 'Quote guard'),
  ...under(
    'QuoteGuard_On',
    number('QuoteGuard_MaxAgeSec', '120', 'A quote is too old after', 's'),
    number('QuoteGuard_MaxDevPts', '300', 'A price jump is too large from', 'pts'),
  ),
  number('EntryMaxSpreadPts', '100', 'Largest spread, 0 = any', 'pts'),
  onOff('OpenSL_On', true, 'Lift stops across the break'),
  ...under('OpenSL_On', number('OpenSL_MaxSpreadPts', '100', 'Stops return at a spread up to', 'pts')),

  onOff('V6_FourBooks_On', false, 'Only the four momentum books'),
  ...p1(
    onOff('P1G_S1_On', true, 'P1S1 buys: H1 CCI'),
    onOff('P1G_S2_On', true, 'P1S2 sells: H1 −DI'),
    ...under('P1G_S1_On', number('P1G_S1_CCI_H1_Min', '65.75', 'P1S1 buys: CCI above')),
    ...under('P1G_S2_On', number('P1G_S2_MinusDI_Max', '32.29', 'P1S2 sells: −DI below')),
  ),

  ...noBook(
    'P1S3',
    number('XG_P1S3_StochMin_M5', '43.93', 'P1S3 sells: M5 stochastic above'),
    onOff('XZ_P1S3_On', false, 'Guards P1S3 sells'),
    onOff('P1G_S3_On', true, 'P1S3 sells: H1 ADX'),
    number('P1G_S3_ADX_H1_Min', '16.84', 'P1S3 sells: ADX above'),
  ),
  ...noBook(
    'P1S4',
    number('XG_P1S4_MinusDIMax_M5', '21.0', 'P1S4 sells: M5 −DI below'),
    onOff('XZ_P1S4_On', false, 'Guards P1S4 sells'),
    onOff('P1G_S4_On', true, 'P1S4 sells: H1 ADX'),
    number('P1G_S4_ADX_H1_Min', '19.64', 'P1S4 sells: ADX above'),
  ),

  ...under(
    'Bk2_Sentrel_On Bk2_Sentrel_TrailMode>0',
    number('SMirror_S4TrailArmFrac', '0.3', 'Starting at', '× target'),
  ),
  ...under('RiskPerTradePct<0', number('SMirror_S6RiskPct', '2.00', 'Risk per trade', '%')),
  number('SMirror_SL', '1255', 'Sell stop', 'pts'),
  number('SMirror_TP', '2511', 'Sell target', 'pts'),
];

const byName = new Map(INPUTS.map((row) => [row.name, row]));

/** The named inputs, in the given order. */
export const inputs = (...names: string[]): Row[] =>
  names.map((name) => {
    const row = byName.get(name);
    if (!row) throw new Error(`no portfolio input ${name}`);
    return row;
  });

export const spreadAndSession = [
  { subhead: 'Spread & SessionGuard' },
  ...inputs('EntryMaxSpreadPts', 'OpenSL_On', 'OpenSL_MaxSpreadPts'),
];

export const TOTAL_RISK = html`Trades grow when books agree: with one trade each, those that buy can together risk <b data-total-risk></b>. Second trades on the same side would come on top, and so do the swing books with 0.625% each. A book leaves a trade out if even 0.01 lots would risk more than its percent; a swing book trades 0.01 lots even then.`;
export const SIZING = {
  title: 'SIZING',
  tip: 'How large trades are. Risk percent and equity move the profits and losses of all books alike.',
  rows: inputs('TradeSymbolInp', 'LotSize', 'RiskPerTradePct', 'BookBaseEquity', 'SlippagePoints'),
};
export const DRAWDOWN_GUARD = {
  title: 'MAX-DD GOVERNOR',
  tip: 'Trades shrink on the way down to a floor and close just above it. A nearer floor saves more and may end trading in an ordinary losing run.',
  rows: inputs('MaxDDGuardPct', 'GuardBufferFrac', 'GuardProbeFrac', 'GuardFlattenMarginPct', 'GuardRearmHystPct'),
};
export const WARM_UP = {
  title: 'WARM-UP',
  tip: 'Trades a new account small until it has earned a cushion. Limits an early loss and costs early profit.',
  rows: inputs('WarmupStartFrac', 'WarmupCushionPct'),
};
export const BANDS = {
  tip: 'Slow down and then pause a book that loses by itself, while the others trade on. Lower limits save more in a bad phase and miss more of the recovery.',
  rows: inputs('GOV_BandsOn', 'GOV_ReducePct', 'GOV_HaltPct', 'GOV_ReduceFrac'),
};
export const BASKET_ROWS = {
  tip: 'One more condition each for the entries of single books. On leaves fewer trades, off brings them back.',
  rows: inputs(
    'C2_S6_AroonDn_On',
    'C2_S6_AroonDn_Max',
    'C2_S4_MACD_On',
    'C2_S2Sell_STH1_On',
    'C2_S2Buy_RVIH1_On',
    'C2_S2Buy_RVIH1_Min',
  ),
};
export const PER_BOOK = {
  title: 'PER-BOOK CONTROLS',
  tip: 'Each value touches one book alone, so its effect can be tested by itself. A risk of 0 does not stop a book: it then trades the fixed lot.',
  note: 'Distances are in points. The three swing books run at built-in settings and have no controls here.',
  compared: true,
} as const;
export const S4_MIRROR = { title: 'S4-SELLm', about: 'Mirrors S4-BUY in an H4 downtrend.', follows: true } as const;
export const S6_MIRROR = {
  title: 'S6-SELLm',
  about: 'Mirrors S6-BUYx in an H4 downtrend.',
  foot: 'Everything else follows S6-BUYx.',
  follows: true,
} as const;
/** Help texts that stand on both cards. */
export const TIPS = {
  allBooks:
    'A change here reaches every book at once. Whoever raises the risk reaches the floor of the account sooner.',
  extremes:
    'Refuse entries at the end of a move: fewer trades, and fewer bad prices. The swing-point rows set how the swing distance is measured.',
};
