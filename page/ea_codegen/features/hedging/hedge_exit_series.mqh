// Reads the closed bars once on each M5 bar, whatever keeps new trades out: the rules of hedges look at them all the time.
// False while a series is not ready.
bool ReadSeriesOfBar()
{
    static datetime readBar = 0;
    datetime bar = iTime(TradeSymbol, PERIOD_M5, 0);
    if(indicatorsRead && bar == readBar) return true;
    if(!UpdateIndicators()) return false;
    readBar = bar;
    return true;
}
