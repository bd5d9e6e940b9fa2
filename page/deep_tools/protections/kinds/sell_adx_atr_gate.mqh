bool BP_SellGatesOK()
{
   double adx[], atr[], average[];
   ArraySetAsSeries(adx, true);
   ArraySetAsSeries(atr, true);
   ArraySetAsSeries(average, true);
   if(UseADXSellGate && g_bp_adxHandle != INVALID_HANDLE)
   {
      if(CopyBuffer(g_bp_adxHandle, 0, 0, 2, adx) < 2 || adx[0] < ADXSellGate_MinLevel) return false;
   }
   if(UseATRSellGate && g_bp_atrHandle != INVALID_HANDLE && g_bp_atrSMAHandle != INVALID_HANDLE)
   {
      if(CopyBuffer(g_bp_atrHandle, 0, 0, 2, atr) < 2 || CopyBuffer(g_bp_atrSMAHandle, 0, 0, 2, average) < 2) return false;
      if(atr[0] < average[0] * ATRSellGate_MinRatio) return false;
   }
   return true;
}
