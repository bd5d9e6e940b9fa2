void CheckBuyEntry()
{
    if(CountPositionType(POSITION_TYPE_BUY) > 0 || TimeCurrent() < lastBuyOpenTime + 60) return;
    double macd[], signal[], k[], d[], h1Main[], h1Signal[];
    if(!ReadBars(m5_macdHandle, 0, 3, macd) || !ReadBars(m5_macdHandle, 1, 3, signal)) return;
    if(!ReadBars(m5_stochHandle, 0, 2, k) || !ReadBars(m5_stochHandle, 1, 2, d)) return;
    if(!ReadBars(h1_macdHandle, 0, 2, h1Main) || !ReadBars(h1_macdHandle, 1, 2, h1Signal)) return;

    {{tests}}

    Print("BUY | M5 MACD:", macd[1], " K:", k[1], " H1:", h1Main[1]);
    OpenBuyTrade();
    lastBuyOpenTime = TimeCurrent();
}
