// Asks the module about a grid level or a hedge and scales the order as it says. Such an order comes up again on
// every tick, so a refusal holds for a minute; that of a grid level does not hold up a hedge.
bool AdjustExtraOrder(MqlTradeRequest &request, string name)
{
    static datetime refusedAt[4] = {0, 0, 0, 0};
    bool isBuy = request.type == ORDER_TYPE_BUY;
    int kind = (isBuy ? 0 : 1) + (StringFind(request.comment, "Hedge_") == 0 ? 2 : 0);
    string direction = isBuy ? "BUY" : "SELL";
    // Below 0 after the server's clock was put back
    long age = TimeCurrent() - refusedAt[kind];
    if(age >= 0 && age < 60) return false;
    // Each question is a row in the signal log: none about an order that would not be sent anyway
    MqlTradeResult result;
    if(IsHopeless(request, result) || IsPlaceTaken(request.symbol)) return false;
    if(!Brain_CanOpenNew(direction))
    {
        refusedAt[kind] = TimeCurrent();
        if(Brain_LogJournal) Print("BRAIN v4.0: ", name, " blocked by pre-entry gates");
        return false;
    }

    double lotFactor = Brain_GetLotMultiplier(direction);
    double leastLot = SymbolInfoDouble(TradeSymbol, SYMBOL_VOLUME_MIN);
    if(lotFactor != 1.0) request.volume = MathMax(VolumeToStep(request.volume * lotFactor), leastLot);

    double sl = request.sl;
    double tp = request.tp;
    if(sl > 0) sl = request.price + (sl - request.price) * Brain_GetSLMultiplier();
    if(tp > 0) tp = request.price + (tp - request.price) * Brain_GetTPMultiplier();
    SetStops(request, sl, tp);
    // When the module's factors have made the size or the stop impossible, the order waits for a minute, too
    if(IsHopeless(request, result)) refusedAt[kind] = TimeCurrent();
    return true;
}
