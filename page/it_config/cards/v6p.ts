import { html } from '../../base/html';
import { type Book, disciplineRows, geometryRows, legacyStopRows, S2, S4, S5, S6, sentrelRows } from './books';
import { type Card, NO_RESULTS, type Panel, under } from './model';
import {
  BANDS,
  BASKET_ROWS,
  DRAWDOWN_GUARD,
  inputs,
  PER_BOOK,
  S4_MIRROR,
  S6_MIRROR,
  SIZING,
  spreadAndSession,
  TIPS,
  TOTAL_RISK,
  WARM_UP,
} from './portfolio';

const BOOKS: readonly Book[] = [
  {
    ...S2,
    sell: ['1674', '5022'],
    sentrel: { ...S2.sentrel!, trailArm: '0.3' },
    breakEven: [true, '4362', '436'],
  },
  S4,
  S5,
  { ...S6, risk: '3.93' },
];

const bookTile = (book: Book): Panel => ({
  title: book.name,
  about: book.about,
  rows: [
    ...geometryRows(book),
    { subhead: 'Sentrel — trade management' },
    ...sentrelRows(book),
    { subhead: 'Legacy break-even / trail (when Sentrel is off)' },
    ...legacyStopRows(book),
    { subhead: 'Hold, exit, cooldown' },
    ...disciplineRows(book),
  ],
});

export const v6p: Card = {
  style: 'v6p',
  id: 'itV6pCard',
  title: 'v6-Multi-Strategy Engine',
  tip: 'Six short-term strategies and three slower ones share one gold account. When several agree, trades grow; when one fails, it shrinks alone.',
  chips: [
    'XAUUSD',
    'Magic numbers: set by the build, one per strategy',
    'portfolio · 6 books + 3 swing',
    'C2 entry rows',
    'Sentrel trade management',
    'bands at 3 % and 8 %',
    'confirmation sizing',
  ],
  certified: `The card starts with the engine’s own configuration: six books, the account’s floor 15 % below its highest equity. ${NO_RESULTS}`,
  sections: [
    {
      title: 'ACCOUNT & SIZING',
      tip: TIPS.allBooks,
      note: html`The equity base, the floor governor, warm-up, confirmation sizing and the per-book bands apply to all six books. ${TOTAL_RISK}`,
      panels: [
        SIZING,
        DRAWDOWN_GUARD,
        WARM_UP,
        {
          title: 'OUTPUT',
          tip: 'Display and labels. Of these rows only the gold guard can keep the engine from trading.',
          rows: inputs('StrictSymbolGuard', 'ShowStatus', 'TradeCommentTag'),
        },
        { title: 'PER-BOOK BANDS (GOV2)', ...BANDS },
        { title: 'C2 ENTRY ROWS', ...BASKET_ROWS },
        {
          title: 'ENTRY GUARDS',
          tip: TIPS.extremes,
          rows: inputs(
            'Adopt_On',
            'A_S5_PlusDIMax_M30',
            'XG_On',
            'XG_S2Buy_SwingMax_H1',
            'XG_S2Sell_FisherMin_M30',
            'XG_SwingPeriod',
            'XG_SwingZk',
            'XG_SwingLookback',
          ),
        },
        {
          title: 'ZONE BLOCK & EXECUTION',
          tip: 'Keeps S2 out of oversold markets, and all orders off bad quotes and wide spreads. Stricter limits miss more trades.',
          rows: [
            ...inputs('XZ_On'),
            ...under('XZ_S2Sell_On', ...inputs('XZ_SellWPR_M5', 'XZ_SellStoch_M5', 'XZ_SellRSI_On', 'XZ_SellRSI_M5')),
            ...inputs(
              'XZ_S2Sell_On',
              'SmartExitST_On',
              'S2BuyRevExit_On',
              'FillAnchor_On',
              'QuoteGuard_On',
              'QuoteGuard_MaxAgeSec',
              'QuoteGuard_MaxDevPts',
            ),
            ...spreadAndSession,
          ],
        },
      ],
    },
    {
      ...PER_BOOK,
      panels: [
        ...BOOKS.map(bookTile),
        { ...S4_MIRROR, foot: 'Everything else follows S4-BUY.', rows: inputs('SMirror_S4TrailArmFrac') },
        { ...S6_MIRROR, rows: inputs('SMirror_S6RiskPct', 'SMirror_SL', 'SMirror_TP') },
      ],
    },
  ],
};
