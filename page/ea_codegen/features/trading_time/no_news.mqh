// News: no calendar was fetched when this source was written, so no trade waits for news.
// Times of your own can stand in IsTradingTimeAllowed, in UTC (in the Strategy Tester: server time), for example:
//    if(TimeGMT() > D'2026.01.09 13:00' && TimeGMT() < D'2026.01.09 14:00') return false;
