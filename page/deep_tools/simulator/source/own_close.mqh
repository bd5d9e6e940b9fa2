//--- A close by hand has no magic number: the order that opened the position has it
ulong _opening=HistoryDealGetInteger(_deal,DEAL_POSITION_ID);
if(HistoryDealGetInteger(_deal,DEAL_MAGIC)!=(long){{magic}} &&
   !(HistoryOrderSelect(_opening) && HistoryOrderGetInteger(_opening,ORDER_MAGIC)==(long){{magic}})) continue;
