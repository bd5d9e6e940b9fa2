int {{name}}_bars = MathMin({{wanted}}, Bars(TradeSymbol, {{period}}) - Donchian_Period + 1);
if({{name}}_bars < {{least}}) return false;
ArrayResize({{name}}_upper, {{name}}_bars);
ArrayResize({{name}}_lower, {{name}}_bars);
ArrayResize({{name}}_middle, {{name}}_bars);
for(int i = 0; i < {{name}}_bars; i++)
{
    int high = iHighest(TradeSymbol, {{period}}, MODE_HIGH, Donchian_Period, i);
    int low = iLowest(TradeSymbol, {{period}}, MODE_LOW, Donchian_Period, i);
    if(high < 0 || low < 0) return false;
    {{name}}_upper[i] = iHigh(TradeSymbol, {{period}}, high);
    {{name}}_lower[i] = iLow(TradeSymbol, {{period}}, low);
    {{name}}_middle[i] = ({{name}}_upper[i] + {{name}}_lower[i]) / 2.0;
}
