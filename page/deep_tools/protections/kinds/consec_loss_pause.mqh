int g_bp_consecLosses = 0;
datetime g_bp_pauseUntil = 0;

// A close can come without the magic number, from the EA itself or by hand: the order that opened the position has it
bool BP_IsOwnClose(ulong deal)
{
   long entry = HistoryDealGetInteger(deal, DEAL_ENTRY);
   if(entry != DEAL_ENTRY_OUT && entry != DEAL_ENTRY_INOUT) return false;
   ulong opening = HistoryDealGetInteger(deal, DEAL_POSITION_ID);
   return HistoryDealGetInteger(deal, DEAL_MAGIC) == (long){{magic}} ||
          (HistoryOrderSelect(opening) && HistoryOrderGetInteger(opening, ORDER_MAGIC) == (long){{magic}});
}

void BP_OnTradeClosed(double profit, datetime closed)
{
   if(profit >= 0)
   {
      g_bp_consecLosses = 0;
      return;
   }
   g_bp_consecLosses++;
   if(g_bp_consecLosses < ConsecLossLimit) return;
   g_bp_pauseUntil = closed + ConsecLossPauseMin * 60;
   g_bp_consecLosses = 0;
   if(g_bp_pauseUntil > TimeCurrent())
      Print("[BLUEPRINT] Consec loss pause: ", ConsecLossLimit, " losses — pausing ", ConsecLossPauseMin, "min");
}

// Counts the closes that are new: after a start all those of the account's history, which knows a pause that still runs
void BP_CountCloses()
{
   static string account = "";
   static datetime since = 0;
   static ulong last = 0;
   if(!UseConsecLossPause) return;
   string presentAccount = StringFormat("%I64d %s", AccountInfoInteger(ACCOUNT_LOGIN), AccountInfoString(ACCOUNT_SERVER));
   if(account != presentAccount)
   {
      account = presentAccount;
      since = 0;
      last = 0;
      g_bp_consecLosses = 0;
      g_bp_pauseUntil = 0;
   }
   {{selectedHistory}}
   ulong deals[];
   HistorySelect(since, D'3000.12.31');
   ArrayResize(deals, HistoryDealsTotal());
   for(int i = ArraySize(deals) - 1; i >= 0; i--) deals[i] = HistoryDealGetTicket(i);
   for(int i = 0; i < ArraySize(deals); i++)
   {
      if(deals[i] <= last || !HistoryDealSelect(deals[i])) continue;
      last = deals[i];
      since = (datetime)HistoryDealGetInteger(last, DEAL_TIME);
      if(BP_IsOwnClose(last)) BP_OnTradeClosed(HistoryDealGetDouble(last, DEAL_PROFIT), since);
   }
   HistorySelect(selectedFrom, selectedTo);
}

bool IsConsecLossPauseOK()
{
   static datetime start = 0;
   static datetime lastPrint = 0;
   if(start == 0) start = TimeCurrent();
   if(TimeCurrent() <= start + 30) BP_CountCloses(); // the terminal still loads the history
   if(!UseConsecLossPause || TimeCurrent() >= g_bp_pauseUntil) return true;
   if(TimeCurrent() >= lastPrint + 120)
   {
      lastPrint = TimeCurrent();
      Print("[BLUEPRINT] Consec loss pause active — resumes ", TimeToString(g_bp_pauseUntil));
   }
   return false;
}
