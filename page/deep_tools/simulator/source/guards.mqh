   //--- Simulator guards (VA-Dedorora — Optimisation Impact)
   //--- Uses MQL5-compatible datetime functions only
bool Sim_MayOpen()
{
   { MqlDateTime _simDt; TimeToStruct(TimeCurrent(), _simDt);
{{times}}
   }
{{limits}}
   return true;
}
   //--- End simulator guards
