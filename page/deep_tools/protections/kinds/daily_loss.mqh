datetime g_bp_today = 0;
double g_bp_dayPnL = 0;
datetime g_bp_pnlBar = 0;

// What the account's closed deals of this day add up to, read anew on each M5 bar
void BP_UpdateDailyPnL()
{
   datetime bar = iTime({{symbol}}, PERIOD_M5, 0);
   if(bar > 0 && bar == g_bp_pnlBar) return;
   datetime today = TimeCurrent() / 86400 * 86400;
   if(today != g_bp_today) g_bp_dayPnL = 0;
   g_bp_today = today;
   {{selectedHistory}}
   if(!HistorySelect(today, TimeCurrent())) return;
   g_bp_pnlBar = bar;
   double total = 0;
   for(int i = HistoryDealsTotal() - 1; i >= 0; i--)
   {
      ulong deal = HistoryDealGetTicket(i);
      if(deal == 0 || HistoryDealGetInteger(deal, DEAL_ENTRY) == DEAL_ENTRY_IN) continue;
      total += HistoryDealGetDouble(deal, DEAL_PROFIT);
   }
   g_bp_dayPnL = total;
   HistorySelect(selectedFrom, selectedTo);
}

bool IsDailyLossOK()
{
   static datetime lastPrint = 0;
   if(!EnableDailyLossLimit) return true;
   BP_UpdateDailyPnL();
   if(g_bp_dayPnL > -MathAbs(MaxDailyLossUSD)) return true;
   if(TimeCurrent() >= lastPrint + 300)
   {
      lastPrint = TimeCurrent();
      Print("[BLUEPRINT] Daily loss $", DoubleToString(g_bp_dayPnL, 2), " reached limit — no new trades");
   }
   return false;
}
