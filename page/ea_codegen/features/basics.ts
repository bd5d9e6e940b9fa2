import type { Context, Feature } from '../feature';
import { fill, input, lines, literal, number } from '../mql';
import handlers from './handlers.mqh';
import symbolUnit from './symbol_unit.mqh';

/** The tag in every position comment. */
export const slugOf = ({ form }: Context): string => (/^\w{1,8}$/.test(form.eaSlug) ? form.eaSlug : 'ULVR');

const tradeInputs = ({ form }: Context): string =>
  lines(
    '//--- Input Parameters',
    input('double', 'LotSize', number(form.lot), 'Lots of a trade with fixed size'),
    input('double', 'RiskPerTradePct', form.riskPerTradePct, 'Percent of equity risked per trade (0 = LotSize)'),
    input('string', 'RiskBasis', '"price"', 'Risk distance: "price" = stop loss, "atr" = ATR'),
    input('int', 'RiskAtrPeriod', 14, 'Bars of that ATR'),
    input('double', 'RiskAtrMult', 2, 'Risk distance in ATRs'),
    input('ENUM_TIMEFRAMES', 'RiskAtrTF', 'PERIOD_H1', 'Timeframe of that ATR'),
    input('double', 'BuyTakeProfit', number(form.buyTP), 'BUY target in pips or points of the symbol (0 = none)'),
    input('double', 'BuyStopLoss', number(form.buySL), 'BUY stop in pips or points of the symbol (0 = none)'),
    input('double', 'SellTakeProfit', number(form.sellTP), 'SELL target in pips or points of the symbol (0 = none)'),
    input('double', 'SellStopLoss', number(form.sellSL), 'SELL stop in pips or points of the symbol (0 = none)'),
    '// A build of its own brings its own magic number',
    '#ifndef QVX_BUILD_MAGIC',
    `#define QVX_BUILD_MAGIC ${form.magic}`,
    '#endif',
    input('int', 'MagicNumber', 'QVX_BUILD_MAGIC', 'Marks the positions of this Expert Advisor'),
  );

const tradingInputs = (c: Context): string =>
  lines(
    input('string', 'TradeSymbol', literal(c.form.symbol), 'Symbol traded, whatever the chart shows'),
    input('string', 'EA_Slug', literal(slugOf(c)), 'Tag in every position comment, 1 to 8 characters'),
    input('int', 'SlippagePoints', 30, 'Largest price deviation of an order, in broker points'),
    input('int', 'MinHoldBeforeExit', 60, 'Seconds before a signal may close a position (0 = off)'),
    input(
      'double',
      'MinHoldExit_AdverseBypassPct',
      '30.0',
      'Percent of the stop distance lost that ends this wait (0 = never)',
    ),
  );

export const basics: Feature = {
  title: 'START AND END',
  inputs: (c) => `${tradeInputs(c)}\n\n${symbolUnit}\n${tradingInputs(c)}`,
  functions: (c) =>
    fill(handlers, {
      firstOfAll: c.at('firstOfAll'),
      symbol: literal(`Symbol: ${c.form.symbol}`),
      timeframes: literal(`Timeframes: ${c.form.timeframesArray.join(', ')}`),
      candleFilters: literal(`Candle Filters: ${c.form.useCandles ? 'ENABLED' : 'DISABLED'}`),
      forget: c.at('forget'),
      announcements: c.at('announcements'),
      onInit: c.at('onInit'),
      onDeinit: c.at('onDeinit'),
      onTradeTransaction: c.at('onTradeTransaction'),
    }),
};
