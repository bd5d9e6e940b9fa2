// Body of the forming bar, in points
double GetCurrentCandleBody(ENUM_TIMEFRAMES tf)
{
    return MathRound(CandleBody(tf, 0) / SymbolInfoDouble(TradeSymbol, SYMBOL_POINT));
}

// How far the price has moved since the entry, in points. This and the next function are there for code of your own: no
// checkpoint asks them.
double GetPriceMovementFromEntry()
{
    if(entryPrice == 0) return 0;
    return MathAbs(iClose(TradeSymbol, {{period}}, 0) - entryPrice) / SymbolInfoDouble(TradeSymbol, SYMBOL_POINT);
}

// 1 while the price moves with our position, -1 against it, 0 without one
int GetMovementDirection()
{
    if(entryPrice == 0 || !SelectOwnPosition()) return 0;
    double price = iClose(TradeSymbol, {{period}}, 0);
    bool isBuy = PositionGetInteger(POSITION_TYPE) == POSITION_TYPE_BUY;
    return (isBuy ? price > entryPrice : price < entryPrice) ? 1 : -1;
}

{{checkpoints}}

// Moves the stop behind the price, only ever closer
void ModifyTrailingStop(double trailingPoints)
{
    if(!SelectOwnPosition()) return;
    bool isBuy = PositionGetInteger(POSITION_TYPE) == POSITION_TYPE_BUY;
    double distance = trailingPoints * SymbolInfoDouble(TradeSymbol, SYMBOL_POINT);
    double sl = isBuy ? SymbolInfoDouble(TradeSymbol, SYMBOL_BID) - distance
                      : SymbolInfoDouble(TradeSymbol, SYMBOL_ASK) + distance;
    sl = AllowedStop(sl, isBuy);
    double current = PositionGetDouble(POSITION_SL);
    if(isBuy ? sl <= current : current > 0 && sl >= current) return;
    if(AreStopsFixed(isBuy)) return;

    MqlTradeResult result;
    if(ModifyStops(PositionGetInteger(POSITION_TICKET), sl, PositionGetDouble(POSITION_TP), result))
        Print("Trailing SL adjusted: ", sl);
    else Print("Failed to modify trailing stop: ", result.retcode);
}

{{partialClose}}

void ResetMonitoringFlags()
{
    checked25 = false;
    checked50 = false;
    checked75 = false;
    entryPrice = 0;
}
