// The comment of the deals that close all trades for good. The halt lasts until one of these settings is changed.
string HaltMark()
{
    return StringFormat("Equity floor %g%% of %g", EquityProtectionPct, InitialDeposit);
}

// The equity floor is a share of InitialDeposit or, if it was less, of the balance before our first trade. That is read from
// the account's history, so a restart neither lowers the floor nor lifts a halt. False while the terminal still loads it.
bool RecallFloor()
{
    static datetime waitsSince = 0;
    HistorySelect(0, D'3000.12.31');
    double funds = AccountFunds();
    double credit = AccountInfoDouble(ACCOUNT_CREDIT);
    double decline = 1; // the factor by which trades have shrunk the funds since then: only payments move the floor
    double base = MathMin(InitialDeposit, funds - credit);
    bool isHalted = false;
    for(int i = HistoryDealsTotal() - 1; i >= 0; i--)
    {
        ulong deal = HistoryDealGetTicket(i);
        double before = funds - ResultOf(deal);
        if(!IsPayment(deal) && before > 0 && funds > 0) decline *= before / funds;
        if(HistoryDealGetInteger(deal, DEAL_TYPE) == DEAL_TYPE_CREDIT) credit -= ResultOf(deal);
        funds = before;
        if(!IsOwnDeal(deal)) continue;
        if(funds > 0) base = MathMin(InitialDeposit, funds - credit) / funds * decline * AccountFunds();
        if(HistoryDealGetString(deal, DEAL_COMMENT) == HaltMark()) isHalted = true;
    }
    if(MathAbs(funds) > MoneyTolerance() && !HasWaited(waitsSince)) return false;

    waitsSince = 0;
    equityBase = base;
    tradingDisabled = isHalted && EquityProtectionPct > 0;
    if(tradingDisabled) Print("Halted for good at the equity floor. Another EquityProtectionPct or InitialDeposit lets trades in again.");
    return true;
}

// Halts for good at the equity floor, and for the day at its loss limit
void CheckEquityProtection(bool &isSettled)
{
    // Tries again to close what could not be closed at once
    if(tradingDisabled || dailyHalted) CloseAllPositions(tradingDisabled ? HaltMark() : "");
    if(!ReadEquity(isSettled)) return;
    if(!tradingDisabled && !isFloorKnown) isFloorKnown = RecallFloor();
    if(!isFloorKnown || tradingDisabled) return;

    double least = equityBase * EquityProtectionPct / 100;
    if(judgedEquity <= least)
    {
        Print("EQUITY PROTECTION TRIGGERED: equity=$", DoubleToString(judgedEquity, 2), " floor=$", DoubleToString(least, 2));
        tradingDisabled = true;
        CloseAllPositions(HaltMark());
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

// The result of all trades since midnight. It is read from the history, so a restart gives the day no new allowance.
double ResultOfDay()
{
    double result = 0;
    HistorySelect(TimeCurrent() / 86400 * 86400, D'3000.12.31');
    for(int i = HistoryDealsTotal() - 1; i >= 0; i--)
    {
        ulong deal = HistoryDealGetTicket(i);
        if(!IsPayment(deal)) result += ResultOf(deal);
    }
    return result;
}

// Counts our own positions of one side
int CountPositionType(ENUM_POSITION_TYPE type)
{
    int count = 0;
    for(int i = PositionsTotal() - 1; i >= 0; i--)
        if(SelectOwnPositionAt(i) && PositionGetInteger(POSITION_TYPE) == type) count++;
    return count;
}

// Closes a whole position at market
bool ClosePosition(ulong ticket, string comment = "")
{
    if(!PositionSelectByTicket(ticket)) return false;
    MqlTradeResult result;
    return ClosePosition(ticket, PositionGetDouble(POSITION_VOLUME), result, 10, comment);
}

// Closes our own positions, and none of other programs
void CloseAllPositions(string comment = "")
{
    for(int i = PositionsTotal() - 1; i >= 0; i--)
        if(SelectOwnPositionAt(i)) ClosePosition(PositionGetInteger(POSITION_TICKET), comment);
}
