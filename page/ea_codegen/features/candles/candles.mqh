// The way from one price to another, rounded to the symbol's digits, so that a size of 1.05 is equal to a typed 1.05
double CandleSize(double from, double to)
{
    return NormalizeDouble(to - from, (int)SymbolInfoInteger(TradeSymbol, SYMBOL_DIGITS));
}

// True when a size reaches a limit. A hundredth of a point may be missing, since parts of a size are seldom exact.
bool CandleAtLeast(double size, double limit)
{
    return size >= limit - SymbolInfoDouble(TradeSymbol, SYMBOL_POINT) / 100;
}

bool IsBullish(ENUM_TIMEFRAMES tf, int shift)
{
    return iClose(TradeSymbol, tf, shift) > iOpen(TradeSymbol, tf, shift);
}

bool IsBearish(ENUM_TIMEFRAMES tf, int shift)
{
    return iClose(TradeSymbol, tf, shift) < iOpen(TradeSymbol, tf, shift);
}

bool IsDoji(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleRange(tf, shift) > 0 && !CandleAtLeast(CandleBody(tf, shift), 0.10 * CandleRange(tf, shift));
}

bool IsBullishEngulfing(ENUM_TIMEFRAMES tf, int shift)
{
    return IsBearish(tf, shift + 1) && IsBullish(tf, shift) &&
           iClose(TradeSymbol, tf, shift) >= iOpen(TradeSymbol, tf, shift + 1) &&
           iOpen(TradeSymbol, tf, shift) <= iClose(TradeSymbol, tf, shift + 1);
}

bool IsBearishEngulfing(ENUM_TIMEFRAMES tf, int shift)
{
    return IsBullish(tf, shift + 1) && IsBearish(tf, shift) &&
           iClose(TradeSymbol, tf, shift) <= iOpen(TradeSymbol, tf, shift + 1) &&
           iOpen(TradeSymbol, tf, shift) >= iClose(TradeSymbol, tf, shift + 1);
}

// A small body at one end of the bar, with the long wick on the other side
bool CandleHasTail(double body, double range, double tail, double other)
{
    return range > 0 && CandleAtLeast(0.35 * range, body) && CandleAtLeast(tail, 2.0 * body) &&
           CandleAtLeast(0.5 * body, other);
}

bool IsHammer(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleHasTail(CandleBody(tf, shift), CandleRange(tf, shift), LowerWick(tf, shift), UpperWick(tf, shift));
}

bool IsShootingStar(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleHasTail(CandleBody(tf, shift), CandleRange(tf, shift), UpperWick(tf, shift), LowerWick(tf, shift));
}

bool IsInsideBar(ENUM_TIMEFRAMES tf, int shift)
{
    return iHigh(TradeSymbol, tf, shift) < iHigh(TradeSymbol, tf, shift + 1) &&
           iLow(TradeSymbol, tf, shift) > iLow(TradeSymbol, tf, shift + 1);
}

// A bar that is nearly all body
bool CandleIsFull(ENUM_TIMEFRAMES tf, int shift)
{
    double range = CandleRange(tf, shift);
    return range > 0 && CandleAtLeast(CandleBody(tf, shift), 0.90 * range) &&
           CandleAtLeast(0.05 * range, UpperWick(tf, shift)) && CandleAtLeast(0.05 * range, LowerWick(tf, shift));
}

bool IsBullMarubozu(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleIsFull(tf, shift) && IsBullish(tf, shift);
}

bool IsBearMarubozu(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleIsFull(tf, shift) && IsBearish(tf, shift);
}

// A small body inside the body of the bar before it
bool CandleBodyIsInside(ENUM_TIMEFRAMES tf, int shift)
{
    double open = iOpen(TradeSymbol, tf, shift), close = iClose(TradeSymbol, tf, shift);
    double openBefore = iOpen(TradeSymbol, tf, shift + 1), closeBefore = iClose(TradeSymbol, tf, shift + 1);
    return MathMax(open, close) < MathMax(openBefore, closeBefore) &&
           MathMin(open, close) > MathMin(openBefore, closeBefore) &&
           CandleAtLeast(0.60 * CandleBody(tf, shift + 1), CandleBody(tf, shift));
}

bool IsBullHarami(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleBodyIsInside(tf, shift) && IsBearish(tf, shift + 1) && IsBullish(tf, shift);
}

bool IsBearHarami(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleBodyIsInside(tf, shift) && IsBullish(tf, shift + 1) && IsBearish(tf, shift);
}

// Two highs or two lows closer than a tenth of the bars' average range
bool CandlePricesMeet(ENUM_TIMEFRAMES tf, int shift, double price, double priceBefore)
{
    double range = (CandleRange(tf, shift) + CandleRange(tf, shift + 1)) / 2;
    return range > 0 && CandleAtLeast(0.10 * range, MathAbs(price - priceBefore));
}

bool IsTweezerBottom(ENUM_TIMEFRAMES tf, int shift)
{
    return CandlePricesMeet(tf, shift, iLow(TradeSymbol, tf, shift), iLow(TradeSymbol, tf, shift + 1)) &&
           IsBullish(tf, shift);
}

bool IsTweezerTop(ENUM_TIMEFRAMES tf, int shift)
{
    return CandlePricesMeet(tf, shift, iHigh(TradeSymbol, tf, shift), iHigh(TradeSymbol, tf, shift + 1)) &&
           IsBearish(tf, shift);
}

// The small middle bar of a star, which may have any colour
bool CandleIsStar(ENUM_TIMEFRAMES tf, int shift)
{
    double range = CandleRange(tf, shift);
    return range > 0 && CandleAtLeast(0.30 * range, CandleBody(tf, shift));
}

double CandleMiddle(ENUM_TIMEFRAMES tf, int shift)
{
    return (iOpen(TradeSymbol, tf, shift) + iClose(TradeSymbol, tf, shift)) / 2;
}

bool IsMorningStar(ENUM_TIMEFRAMES tf, int shift)
{
    return IsBearish(tf, shift + 2) && CandleIsStar(tf, shift + 1) && IsBullish(tf, shift) &&
           CandleAtLeast(iClose(TradeSymbol, tf, shift), CandleMiddle(tf, shift + 2));
}

bool IsEveningStar(ENUM_TIMEFRAMES tf, int shift)
{
    return IsBullish(tf, shift + 2) && CandleIsStar(tf, shift + 1) && IsBearish(tf, shift) &&
           CandleAtLeast(CandleMiddle(tf, shift + 2), iClose(TradeSymbol, tf, shift));
}

double CandleBody(ENUM_TIMEFRAMES tf, int shift)
{
    return MathAbs(CandleSize(iOpen(TradeSymbol, tf, shift), iClose(TradeSymbol, tf, shift)));
}

double CandleRange(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleSize(iLow(TradeSymbol, tf, shift), iHigh(TradeSymbol, tf, shift));
}

double UpperWick(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleSize(MathMax(iOpen(TradeSymbol, tf, shift), iClose(TradeSymbol, tf, shift)), iHigh(TradeSymbol, tf, shift));
}

double LowerWick(ENUM_TIMEFRAMES tf, int shift)
{
    return CandleSize(iLow(TradeSymbol, tf, shift), MathMin(iOpen(TradeSymbol, tf, shift), iClose(TradeSymbol, tf, shift)));
}

// The part of the forming bar's time that has passed
double CandlePositionPercent(ENUM_TIMEFRAMES tf)
{
    long passed = TimeCurrent() - iTime(TradeSymbol, tf, 0);
    return 100 * (double)passed / PeriodSeconds(tf);
}
