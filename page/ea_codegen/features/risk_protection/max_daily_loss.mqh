// Counts a day from this equity on, until RecallDay has looked for one that is kept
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

// Brings the day up to date; false while nobody knows yet how it began
bool FollowDay(bool isSettled)
{
    static long lookedIn = 0; // the minute; looking at each price would cost time
    long minute = (long)TimeCurrent() / 60;
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    // A market that was closed at its reset time has it at the next day's first price
    datetime due = iTime(TradeSymbol, PERIOD_D1, now.hour * 60 + now.min >= ResetMinute() ? 0 : 1);
    datetime kept = minute != lookedIn || due > LastResetDate ? KeptDay() : LastResetDate;
    lookedIn = minute;
    // The account has one day: another program may have begun it, on a market that was open earlier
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
    // What was in doubt at the reset, such as the gain of a gap, belongs to the day before
    if(startDoubt > 0 && isSettled)
    {
        DailyStartEquity = MathMax(DailyStartEquity, MathMin(judgedEquity, DailyStartEquity + startDoubt));
        startDoubt = 0;
        KeepDay();
        QV_Diag("The day began with $" + DoubleToString(DailyStartEquity, 2));
    }
    // A new day, or ours again where it was deleted or an earlier version's program has put an older one in its place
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
    double limit = MathAbs({{limit}}); // other losses are typed with a minus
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
