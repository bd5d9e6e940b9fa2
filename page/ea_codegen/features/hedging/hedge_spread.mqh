// A hedge is closed at a loss of 5x its trigger. While two spreads cost as much, it would open and close over and over.
bool isBuyHedge = request.type == ORDER_TYPE_BUY;
double lossLimit = 5 * (isBuyHedge ? BuyHedgeTriggerLoss : SellHedgeTriggerLoss);
double closingPrice = SymbolInfoDouble(TradeSymbol, isBuyHedge ? SYMBOL_BID : SYMBOL_ASK);
double spread = 0; // in account currency, below 0
OrderCalcProfit(request.type, TradeSymbol, request.volume, request.price, closingPrice, spread);
if(lossLimit > 0 && -2 * spread >= lossLimit)
{
    if(IsRefusalKnown()) return false;
    hedgeRefusedAt = TimeCurrent();
    Print("Hedge waits for a smaller spread: it costs $", -spread, ", at a loss of $", lossLimit, " the hedge is closed");
    return false;
}
