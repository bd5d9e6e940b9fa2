// News: no calendar was fetched when this source was written, so no trade waits for news.
// Times of your own can stand in IsTradingTimeAllowed, in UTC (in the Strategy Tester: server time), for example:
//    if(MathAbs(TimeGMT() - D'2026.01.09 13:30') < 30 * 60) return false;
