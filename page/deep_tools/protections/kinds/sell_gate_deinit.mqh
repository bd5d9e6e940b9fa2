   // [BLUEPRINT] SELL gate cleanup
   if(g_bp_adxHandle != INVALID_HANDLE) IndicatorRelease(g_bp_adxHandle);
   if(g_bp_atrHandle != INVALID_HANDLE) IndicatorRelease(g_bp_atrHandle);
   if(g_bp_atrSMAHandle != INVALID_HANDLE) IndicatorRelease(g_bp_atrSMAHandle);
   g_bp_adxHandle = INVALID_HANDLE;
   g_bp_atrHandle = INVALID_HANDLE;
   g_bp_atrSMAHandle = INVALID_HANDLE;
