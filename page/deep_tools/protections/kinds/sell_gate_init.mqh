   // [BLUEPRINT] SELL gate indicator handles
   if(UseADXSellGate)
   {
      g_bp_adxHandle = iADX({{symbol}}, PERIOD_H1, ADXSellGate_Period);
      if(g_bp_adxHandle == INVALID_HANDLE)
      {
         Print("[BLUEPRINT] ADX handle failed");
         {{giveUp}}
      }
   }
   if(UseATRSellGate)
   {
      g_bp_atrHandle = iATR({{symbol}}, PERIOD_H1, ATRSellGate_Period);
      g_bp_atrSMAHandle = iATR({{symbol}}, PERIOD_H1, ATRSellGate_SMAPeriod);
      if(g_bp_atrHandle == INVALID_HANDLE || g_bp_atrSMAHandle == INVALID_HANDLE)
      {
         Print("[BLUEPRINT] ATR handle failed");
         {{giveUp}}
      }
   }
