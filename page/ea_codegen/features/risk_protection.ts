import type { Context, Feature } from '../feature';
import { fill, input, lines, literal, number } from '../mql';
import keepFlat from './keep_flat.mqh';
import dailyLoss from './max_daily_loss.mqh';
import drawdown from './max_drawdown.mqh';

const limits = ({ form }: Context) => form.riskManagement;
const isFixed = (c: Context) => limits(c).maxDailyLoss.type === 'fixed';

const drawdownInputs = (c: Context): string =>
  lines(
    input(
      'double',
      'MaxDrawdownPercent',
      limits(c).maxDrawdown.percent,
      'Drawdown in percent that closes all trades (0 = off)',
    ),
    input(
      'string',
      'DrawdownMethod',
      literal(limits(c).maxDrawdown.method),
      'Drawdown from "peak" equity or from the first "balance"',
    ),
    input('bool', 'DrawdownPauseOnly', true, 'After a drawdown: pause (true) or halt until restarted (false)'),
  );

const dailyLossInputs = (c: Context): string =>
  lines(
    isFixed(c)
      ? input(
          'double',
          'MaxDailyLossAmount',
          limits(c).maxDailyLoss.amount,
          'Loss of a day in money that closes all trades (0 = off)',
        )
      : input(
          'double',
          'MaxDailyLossPercent',
          limits(c).maxDailyLoss.percent,
          'Loss of a day in percent that closes all trades (0 = off)',
        ),
    input(
      'string',
      'DailyResetTime',
      literal(limits(c).maxDailyLoss.resetTime),
      'Server time at which that day begins, HH:MM',
    ),
  );

const drawdownGlobals = `double InitialBalance = 0; // at the start
double PeakEquity = 0; // the highest since then
bool DrawdownLimitReached = false;
bool DrawdownAnnounced = false; // the alert was raised
double DD_BaseBalance = 0; // the "balance" method measures from here
datetime DD_HaltLogDay = 0; // of the last journal line about a halt`;

const dailyLossGlobals = `datetime LastResetDate = 0; // the day that is counted
double DailyStartEquity = 0; // its first equity
bool DailyLossLimitReached = false;
bool DailyLossAnnounced = false; // the alert was raised
datetime LastLimitLogDate = 0; // of the last journal line about the limit`;

const startDrawdown = `InitialBalance = AccountInfoDouble(ACCOUNT_BALANCE);
PeakEquity = AccountInfoDouble(ACCOUNT_EQUITY);
DrawdownLimitReached = false;
Print("Drawdown Protection: ", MaxDrawdownPercent, "% (", DrawdownMethod, ")");`;

function startDailyLoss(c: Context): string {
  const { amount, percent } = limits(c).maxDailyLoss;
  const limit = isFixed(c) ? `$${number(amount)}` : `${number(percent)}%`;
  return `DailyStartEquity = AccountInfoDouble(ACCOUNT_EQUITY);
LastResetDate = iTime(TradeSymbol, PERIOD_D1, 0);
DailyLossLimitReached = false;
Print("Daily Loss Protection: ${limit} (Reset: ", DailyResetTime, ")");`;
}

/** The account limits: each closes everything, then keeps new trades out. */
export const riskProtection: Feature = {
  on: (c) => limits(c).maxDrawdown.enabled || limits(c).maxDailyLoss.enabled,
  title: 'RISK PROTECTION',
  inputs: (c) =>
    lines(
      '//--- Risk Management Settings',
      limits(c).maxDrawdown.enabled && drawdownInputs(c),
      limits(c).maxDailyLoss.enabled && dailyLossInputs(c),
    ),
  globals: (c) =>
    lines(limits(c).maxDrawdown.enabled && drawdownGlobals, limits(c).maxDailyLoss.enabled && dailyLossGlobals),
  functions: (c) =>
    lines(
      keepFlat,
      limits(c).maxDrawdown.enabled && drawdown,
      limits(c).maxDailyLoss.enabled &&
        fill(dailyLoss, { limit: isFixed(c) ? 'MaxDailyLossAmount' : 'DailyStartEquity * MaxDailyLossPercent / 100' }),
    ),
  steps: {
    forget: (c) => (limits(c).maxDrawdown.enabled ? 'DD_BaseBalance = 0;' : ''),
    announce: () => 'Print("Risk Management: ENABLED");',
    init: (c) =>
      lines(limits(c).maxDrawdown.enabled && startDrawdown, limits(c).maxDailyLoss.enabled && startDailyLoss(c)),
    gates: (c) =>
      lines(
        limits(c).maxDrawdown.enabled && 'if(!CheckMaxDrawdown()) return;',
        limits(c).maxDailyLoss.enabled && 'if(!CheckMaxDailyLoss()) return;',
      ),
  },
};
