// Gives a BUY order that has no stop one that lies BuyHardSL_Pts below its price
void BP_AddBuyStop(MqlTradeRequest &order)
{
   if(BuyHardSL_Pts <= 0 || order.action != TRADE_ACTION_DEAL || order.type != ORDER_TYPE_BUY) return;
   if(order.position > 0 || order.sl > 0) return;
   double point = SymbolInfoDouble(order.symbol, SYMBOL_POINT);
   double step = MathMax(SymbolInfoDouble(order.symbol, SYMBOL_TRADE_TICK_SIZE), point);
   if(step <= 0) return;
   // The broker refuses the whole order when its stop lies nearer
   double least = MathMax((double)SymbolInfoInteger(order.symbol, SYMBOL_TRADE_STOPS_LEVEL) * point, step);
   double nearest = SymbolInfoDouble(order.symbol, SYMBOL_BID) - least;
   double stop = MathMin(SymbolInfoDouble(order.symbol, SYMBOL_ASK) - BuyHardSL_Pts * point, nearest);
   order.sl = NormalizeDouble(MathFloor(stop / step + 0.000001) * step, (int)SymbolInfoInteger(order.symbol, SYMBOL_DIGITS));
}
