   // [BLUEPRINT] Consecutive loss tracking
   if({{trans}}.type==TRADE_TRANSACTION_DEAL_ADD && HistoryDealSelect({{trans}}.deal) &&
      HistoryDealGetInteger({{trans}}.deal,DEAL_ENTRY)==DEAL_ENTRY_OUT &&
      HistoryDealGetInteger({{trans}}.deal,DEAL_MAGIC)=={{magic}})
      BP_OnTradeClosed(HistoryDealGetDouble({{trans}}.deal,DEAL_PROFIT));
