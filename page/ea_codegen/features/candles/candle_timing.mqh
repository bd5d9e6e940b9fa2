bool IsCandleStart(ENUM_TIMEFRAMES tf)
{
    return CandlePositionPercent(tf) <= 10;
}

bool IsCandleMiddle(ENUM_TIMEFRAMES tf)
{
    double position = CandlePositionPercent(tf);
    return position >= 45 && position <= 55;
}

bool IsCandleEnd(ENUM_TIMEFRAMES tf)
{
    double position = CandlePositionPercent(tf);
    return position >= 90 && position <= 100;
}

// True once for each bar and each of the three checks that ask: 0 BUY entries, 1 SELL entries, 2 exits
bool IsNewBar(ENUM_TIMEFRAMES tf, int check)
{
    static datetime seen[3];
    datetime opened = iTime(TradeSymbol, tf, 0);
    if(seen[check] == opened) return false;
    seen[check] = opened;
    return true;
}

bool CheckEntryTiming(bool isBuy)
{
    return {{entry}};
}

bool CheckExitTiming()
{
    return {{exit}};
}
