// True in the last five minutes of Friday's trading hours and after them, where the market closes before `closing`.
// Both times are seconds of the day. The broker's hours are asked for each time, since they move with summer time.
bool IsMarketClosing(int now, int closing)
{
    datetime from, to;
    int sessions = 0;
    while(SymbolInfoSessionTrade(TradeSymbol, FRIDAY, sessions, from, to))
    {
        // Midnight can stand there as 0
        if(to <= from || to > closing || to > now + 300) return false;
        sessions++;
    }
    return sessions > 0; // the terminal may not know them yet
}

// True on Fridays from the closing time to midnight, which keeps new trades out. Also closes what is open.
bool IsFridayClosed()
{
    const int closing = {{hour}} * 3600 + {{minute}} * 60;
    MqlDateTime time;
    TimeToStruct(TimeCurrent(), time);
    if(time.day_of_week != FRIDAY) return false;
    int now = time.hour * 3600 + time.min * 60 + time.sec;
    if(now < closing && !IsMarketClosing(now, closing)) return false;
    if(SelectOwnPosition()) CloseAllPositions("Friday Close");
    return true;
}
