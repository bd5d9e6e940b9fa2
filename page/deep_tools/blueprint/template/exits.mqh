// When M5 turns down, closes each BUY that is not at a loss; the others stay open
void CheckBuyExits()
{
    double macd[], signal[], k[], d[];
    if(!ReadBars(m5_macdHandle, 0, 3, macd) || !ReadBars(m5_macdHandle, 1, 3, signal)) return;
    if(!ReadBars(m5_stochHandle, 0, 2, k) || !ReadBars(m5_stochHandle, 1, 2, d)) return;
    if(macd[1] >= signal[1] && macd[1] >= macd[2]) return;
    if(k[1] >= d[1] || k[1] <= 80) return;

    for(int i = PositionsTotal() - 1; i >= 0; i--)
    {
        if(!SelectOwnPositionAt(i) || PositionGetInteger(POSITION_TYPE) != POSITION_TYPE_BUY) continue;
        double profit = PositionGetDouble(POSITION_PROFIT);
        if(profit >= 0 && ClosePosition(PositionGetInteger(POSITION_TICKET)))
            Print("BUY EXIT (profit $", DoubleToString(profit, 2), ") — signal reversal");
    }
}

// Empty: a SELL closes at its stop or its target
void CheckSellExits()
{
}

// Closes each BUY that has been open for too long and has lost too much
void ManageBuyPositions()
{
    if(!UseBuyMaxHold) return;
    for(int i = PositionsTotal() - 1; i >= 0; i--)
    {
        if(!SelectOwnPositionAt(i) || PositionGetInteger(POSITION_TYPE) != POSITION_TYPE_BUY) continue;
        long minutes = ((long)TimeCurrent() - PositionGetInteger(POSITION_TIME)) / 60;
        double profit = PositionGetDouble(POSITION_PROFIT);
        if(minutes < BuyMaxHoldMinutes || profit >= -MathAbs(BuyMaxLossUSD)) continue;
        if(ClosePosition(PositionGetInteger(POSITION_TICKET)))
            Print("BUY MAX-HOLD PROTECTION: held ", minutes, " min, loss $", DoubleToString(profit, 2));
    }
}

double TradedLots()
{
    return VolumeToStep(MathMin(MathMax(FixedLotSize, MinLotSize), MaxLotSize));
}

void OpenBuyTrade()
{
    MqlTradeRequest request = {};
    MqlTradeResult result = {};
    request.action = TRADE_ACTION_DEAL;
    request.symbol = _Symbol;
    request.volume = TradedLots();
    request.type = ORDER_TYPE_BUY;
    request.price = SymbolInfoDouble(_Symbol, SYMBOL_ASK);
    request.deviation = 10;
    request.magic = MagicNumber;
    request.comment = "BUY";
    if(SendRequest(request, result)) Print("BUY #", result.order, " price=", result.price);
    else Print("OpenBuyTrade error:", GetLastError(), " retcode:", result.retcode);
}

// The price distance that is worth an amount of money; 0 when the terminal cannot tell
double DistanceWorth(double money, double lots)
{
    double tick = SymbolInfoDouble(_Symbol, SYMBOL_TRADE_TICK_SIZE);
    double worth = SymbolInfoDouble(_Symbol, SYMBOL_TRADE_TICK_VALUE) * lots;
    return worth > 0 ? MathAbs(money) / worth * tick : 0;
}

void OpenSellTrade()
{
    double price = SymbolInfoDouble(_Symbol, SYMBOL_BID);
    double lots = TradedLots();
    double stop = DistanceWorth(SellStopLossUSD, lots);
    double target = DistanceWorth(SellTakeProfitUSD, lots);
    if(SellStopLossUSD != 0 && stop == 0)
    {
        Print("OpenSellTrade error: the worth of a tick is not known, and so no stop");
        return;
    }

    MqlTradeRequest request = {};
    MqlTradeResult result = {};
    request.action = TRADE_ACTION_DEAL;
    request.symbol = _Symbol;
    request.volume = lots;
    request.type = ORDER_TYPE_SELL;
    request.price = price;
    request.sl = stop > 0 ? PriceToStep(price + stop) : 0;
    request.tp = target > 0 && target < price ? PriceToStep(price - target) : 0; // no price falls below 0
    request.deviation = 10;
    request.magic = MagicNumber;
    request.comment = "SELL";
    if(SendRequest(request, result)) Print("SELL #", result.order, " sl=", request.sl, " tp=", request.tp);
    else Print("OpenSellTrade error:", GetLastError(), " retcode:", result.retcode);
}
