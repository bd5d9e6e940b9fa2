// Trailing Stop Management (Optimised): the stop of a BUY follows the price once the position has earned enough
void ManageTrailingStops()
{
    static datetime lastPrint = 0;
    if(!UseTrailingStop) return;
    double point = SymbolInfoDouble(_Symbol, SYMBOL_POINT);
    double bid = SymbolInfoDouble(_Symbol, SYMBOL_BID);
    double least = (double)SymbolInfoInteger(_Symbol, SYMBOL_TRADE_STOPS_LEVEL);
    double step = MathMax(SymbolInfoDouble(_Symbol, SYMBOL_TRADE_TICK_SIZE), point);
    double stop = NormalizeDouble(MathRound((bid - MathMax(TrailingDistancePts, least) * point) / step) * step, _Digits);
    for(int i = PositionsTotal() - 1; i >= 0; i--)
    {
        ulong ticket = PositionGetTicket(i);
        if(ticket == 0 || PositionGetString(POSITION_SYMBOL) != _Symbol) continue;
        if(PositionGetInteger(POSITION_MAGIC) != (long){{magic}}) continue;
        if(PositionGetInteger(POSITION_TYPE) != POSITION_TYPE_BUY) continue;
        if((bid - PositionGetDouble(POSITION_PRICE_OPEN)) / point < TrailingActivatePts) continue;
        double present = PositionGetDouble(POSITION_SL);
        if(present > 0 && stop < present + point / 2) continue;

        MqlTradeRequest request = {};
        MqlTradeResult result = {};
        request.action = TRADE_ACTION_SLTP;
        request.position = ticket;
        request.symbol = _Symbol;
        request.magic = {{magic}};
        request.sl = stop;
        request.tp = PositionGetDouble(POSITION_TP);
        if(OrderSend(request, result) || TimeCurrent() < lastPrint + 120) continue;
        lastPrint = TimeCurrent();
        Print("TrailingStop SLTP failed: ", result.retcode);
    }
}
