   // [BLUEPRINT] Consecutive loss tracking
   if({{trans}}.type==TRADE_TRANSACTION_DEAL_ADD && HistoryDealSelect({{trans}}.deal) && BP_IsOwnClose({{trans}}.deal))
      BP_OnTradeClosed(HistoryDealGetDouble({{trans}}.deal,DEAL_PROFIT));
