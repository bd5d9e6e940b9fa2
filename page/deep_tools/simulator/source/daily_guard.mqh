   //--- Daily loss guard [HIGH CONFIDENCE]
   { datetime _now=TimeCurrent();
     double _dayPnL=0;
     {{selectedHistory}}
     HistorySelect(_now/86400*86400, _now);
     for(int _k=HistoryDealsTotal()-1;_k>=0;_k--)
     {
       ulong _deal=HistoryDealGetTicket(_k);
       {{skipOthers}}
       _dayPnL+=HistoryDealGetDouble(_deal,DEAL_PROFIT)+HistoryDealGetDouble(_deal,DEAL_SWAP);
     }
     HistorySelect(selectedFrom, selectedTo);
     if(_dayPnL<=-{{limit}}) return false;
   }
