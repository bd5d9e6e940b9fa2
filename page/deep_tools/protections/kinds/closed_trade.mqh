   // [BLUEPRINT] Consecutive loss tracking
   if({{trans}}.type==TRADE_TRANSACTION_DEAL_ADD) BP_CountCloses();
