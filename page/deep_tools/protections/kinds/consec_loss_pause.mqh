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

void BP_OnTradeClosed(double profit)
{
   if(!UseConsecLossPause) return;
   if(profit >= 0)
   {
      g_bp_consecLosses = 0;
      return;
   }
   g_bp_consecLosses++;
   if(g_bp_consecLosses < ConsecLossLimit) return;
   g_bp_pauseUntil = TimeCurrent() + ConsecLossPauseMin * 60;
   g_bp_consecLosses = 0;
   Print("[BLUEPRINT] Consec loss pause: ", ConsecLossLimit, " losses — pausing ", ConsecLossPauseMin, "min");
}

bool IsConsecLossPauseOK()
{
   static datetime lastPrint = 0;
   if(!UseConsecLossPause || TimeCurrent() >= g_bp_pauseUntil) return true;
   if(TimeCurrent() - lastPrint >= 120)
   {
      lastPrint = TimeCurrent();
      Print("[BLUEPRINT] Consec loss pause active — resumes ", TimeToString(g_bp_pauseUntil));
   }
   return false;
}
