// Begins a day with this equity. If the terminal has kept a day, RecallDay goes on with that one.
void BeginDay(double equity)
{
    DailyStartEquity = equity;
    startDoubt = 0;
    LastResetDate = iTime(TradeSymbol, PERIOD_D1, 0);
    DailyLossLimitReached = false;
    isDayKnown = false;
}

long ResetMinute()
{
    string reset[];
    int pieces = StringSplit(DailyResetTime, ':', reset);
    return (pieces > 0 ? StringToInteger(reset[0]) * 60 : 0) + (pieces > 1 ? StringToInteger(reset[1]) : 0);
}

// Begins a new day when it is due, or takes up the kept one. False while it is not known how the day began.
bool FollowDay(bool isSettled)
{
    static long lookedIn = 0; // the minute of the last look at the kept day: one at each price would cost time
    long minute = (long)TimeCurrent() / 60;
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    // If the market was closed at the reset time, the day begins with the next price, such as the first one on Monday
    datetime due = iTime(TradeSymbol, PERIOD_D1, now.hour * 60 + now.min >= ResetMinute() ? 0 : 1);
    datetime kept = minute != lookedIn || due > LastResetDate ? KeptDay() : LastResetDate;
    lookedIn = minute;
    // All programs share the account's day: another one may have begun it, on a market that opened earlier
    if(isDayKnown && kept > LastResetDate)
    {
        isDayKnown = false;
        DailyLossAnnounced = false;
        QV_Diag("Daily reset at " + TimeToString(TimeCurrent()));
    }
    if(!isDayKnown && !RecallDay()) return false;

    if(due > LastResetDate)
    {
        LastResetDate = due;
        DailyStartEquity = sureEquity;
        startDoubt = judgedEquity - sureEquity;
        DailyLossLimitReached = false;
        QV_Diag("Daily reset at " + TimeToString(TimeCurrent()) + " | Start Equity: $" + DoubleToString(DailyStartEquity, 2));
    }
    // A gain that was in doubt at the reset, such as that of a gap overnight, belongs to the day before. Once it is sure, the
    // new day begins with it.
    if(startDoubt > 0 && isSettled)
    {
        DailyStartEquity = MathMax(DailyStartEquity, MathMin(judgedEquity, DailyStartEquity + startDoubt));
        startDoubt = 0;
        KeepDay();
        QV_Diag("The day began with $" + DoubleToString(DailyStartEquity, 2));
    }
    // Keeps a new day and each change of the account's money. The kept day can also have been deleted, or replaced with an
    // older one by a program that an earlier version wrote.
    if(knownFunds != keptFunds || kept < LastResetDate) KeepDay();
    return true;
}

// False from the moment the day's limit is reached until the next reset
bool CheckMaxDailyLoss()
{
    if(DailyLossLimitReached)
    {
        datetime today = iTime(TradeSymbol, PERIOD_D1, 0);
        KeepFlat("Max Daily Loss Protection", "DAILY LOSS LIMIT REACHED - All Positions Closed!", DailyLossAnnounced);
        if(today != LastLimitLogDate) QV_Diag("DAILY LOSS LIMIT REACHED - Waiting for next day");
        LastLimitLogDate = today;
        return false;
    }

    double loss = DailyStartEquity - judgedEquity;
    double limit = MathAbs({{limit}}); // traders may type a loss with a minus
    if(limit == 0 || loss < limit) return true;
    DailyLossLimitReached = true;
    DailyLossAnnounced = false;
    KeepDay();
    Print("MAXIMUM DAILY LOSS REACHED!");
    Print("   Start Equity: $", DailyStartEquity);
    Print("   Current Equity: $", judgedEquity);
    Print("   Daily Loss: $", loss);
    Print("   Max Allowed: $", limit);
    Print("   CLOSING ALL POSITIONS TO LOCK EQUITY");
    KeepFlat("Max Daily Loss Protection", "DAILY LOSS LIMIT REACHED - All Positions Closed!", DailyLossAnnounced);
    return false;
}
