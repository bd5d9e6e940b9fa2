// Halts for good at the equity floor, and for the day at its loss limit
void CheckEquityProtection()
{
    // What could not be closed at once is tried again
    if(tradingDisabled || dailyHalted) CloseAllPositions();
    if(!ReadEquity() || tradingDisabled) return;

    double least = equityBase * EquityProtectionPct / 100;
    if(judgedEquity <= least)
    {
        Print("EQUITY PROTECTION TRIGGERED: equity=$", DoubleToString(judgedEquity, 2), " floor=$", DoubleToString(least, 2));
        tradingDisabled = true;
        CloseAllPositions();
        return;
    }

    string today = DayText(TimeCurrent());
    if(today != fundsDay) dayFunds = knownFunds - ResultOfDay();
    fundsDay = today;
    double loss = dayFunds - knownFunds;
    if(dailyHalted || MaxDailyLossUSD <= 0 || loss < MaxDailyLossUSD) return;
    Print("DAILY LOSS LIMIT: realised loss=$", DoubleToString(loss, 2), " limit=$", DoubleToString(MaxDailyLossUSD, 2), " — halting for today");
    dailyHalted = true;
    lastHaltDate = TimeCurrent();
    CloseAllPositions();
}

// What trades have made since midnight: a restart gives the day no new allowance
double ResultOfDay()
{
    double result = 0;
    HistorySelect(TimeCurrent() / 86400 * 86400, D'3000.12.31');
    for(int i = HistoryDealsTotal() - 1; i >= 0; i--)
    {
        ulong deal = HistoryDealGetTicket(i);
        if(!IsPayment(deal)) result += HistoryDealGetDouble(deal, DEAL_PROFIT) + HistoryDealGetDouble(deal, DEAL_SWAP) +
                                       HistoryDealGetDouble(deal, DEAL_COMMISSION) + HistoryDealGetDouble(deal, DEAL_FEE);
    }
    return result;
}

// Our own positions of one side
int CountPositionType(ENUM_POSITION_TYPE type)
{
    int count = 0;
    for(int i = PositionsTotal() - 1; i >= 0; i--)
        if(SelectOwnPositionAt(i) && PositionGetInteger(POSITION_TYPE) == type) count++;
    return count;
}

// Closes a whole position at market
bool ClosePosition(ulong ticket)
{
    if(!PositionSelectByTicket(ticket)) return false;
    MqlTradeResult result;
    return ClosePosition(ticket, PositionGetDouble(POSITION_VOLUME), result, 10);
}

// Our own positions; those of other programs are none of our business
void CloseAllPositions()
{
    for(int i = PositionsTotal() - 1; i >= 0; i--)
        if(SelectOwnPositionAt(i)) ClosePosition(PositionGetInteger(POSITION_TICKET));
}
