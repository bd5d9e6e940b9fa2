// SELL needs a trend and prices that move
bool AreSellGatesOpen()
{
    double adx[], atr[], longAtr[];
    if(UseADXGate && (!ReadBars(adxHandle, 0, 2, adx) || adx[1] < ADX_MinLevel)) return false;
    if(!UseATRGate) return true;
    if(!ReadBars(atrHandle, 0, 2, atr) || !ReadBars(atrSMAHandle, 0, 2, longAtr)) return false;
    return longAtr[1] > 0 && atr[1] >= ATR_MinRatio * longAtr[1];
}

void CheckSellEntry()
{
    if(CountPositionType(POSITION_TYPE_SELL) > 0 || TimeCurrent() < lastSellOpenTime + 60) return;
    if(!AreSellGatesOpen()) return;
    double macd[], signal[], k[], d[], m15Main[], m15Signal[], h1Main[], h1Signal[];
    if(!ReadBars(m5_macdHandle, 0, 3, macd) || !ReadBars(m5_macdHandle, 1, 3, signal)) return;
    if(!ReadBars(m5_stochHandle, 0, 2, k) || !ReadBars(m5_stochHandle, 1, 2, d)) return;
    if(!ReadBars(m15_macdHandle, 0, 3, m15Main) || !ReadBars(m15_macdHandle, 1, 3, m15Signal)) return;
    if(!ReadBars(h1_macdHandle, 0, 2, h1Main) || !ReadBars(h1_macdHandle, 1, 2, h1Signal)) return;

    if(macd[1] >= signal[1] && macd[1] >= macd[2]) return;
    if(k[1] >= d[1] || k[1] <= 30 || k[1] >= 60 || d[1] <= 30 || d[1] >= 60) return;
    if(m15Main[1] >= m15Signal[1] && m15Main[1] >= m15Main[2]) return;
    if(h1Main[1] >= 0 && h1Signal[1] - h1Main[1] <= H1_MACD_Threshold) return;

    Print("SELL | M5:", macd[1], " K:", k[1], " M15:", m15Main[1], " H1:", h1Main[1]);
    OpenSellTrade();
    lastSellOpenTime = TimeCurrent();
}
