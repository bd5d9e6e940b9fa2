   //--- Consecutive loss pause [HIGH CONFIDENCE]
   //--- {{losses}} losses in a row pause new trades for {{seconds}} seconds
   { static datetime _since=0, _pauseUntil=0;
     static ulong _last=0;
     static int _streak=0;
     {{selectedHistory}}
     HistorySelect(_since, TimeCurrent());
     for(int _k=0;_k<HistoryDealsTotal();_k++)
     {
       ulong _deal=HistoryDealGetTicket(_k);
       if(_deal<=_last) continue;
       _last=_deal;
       _since=(datetime)HistoryDealGetInteger(_deal,DEAL_TIME);
       {{skipOthers}}
       if(HistoryDealGetDouble(_deal,DEAL_PROFIT)+HistoryDealGetDouble(_deal,DEAL_SWAP)>=0) _streak=0;
       else if(++_streak>={{losses}})
       {
         _streak=0;
         _pauseUntil=_since+{{seconds}};
       }
     }
     HistorySelect(selectedFrom, selectedTo);
     if(TimeCurrent()<_pauseUntil) return false;
   }
