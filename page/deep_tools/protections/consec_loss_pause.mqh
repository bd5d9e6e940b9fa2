int g_bp_consecLosses = 0;
datetime g_bp_pauseUntil = 0;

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
