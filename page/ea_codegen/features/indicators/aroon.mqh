int {{name}}_period = MathMax(Aroon_Period, 1);
int {{name}}_bars = MathMin({{wanted}}, Bars(TradeSymbol, {{period}}) - {{name}}_period);
if({{name}}_bars < {{least}}) return false;
ArrayResize({{name}}_up, {{name}}_bars);
ArrayResize({{name}}_down, {{name}}_bars);
for(int i = 0; i < {{name}}_bars; i++)
{
    int high = iHighest(TradeSymbol, {{period}}, MODE_HIGH, {{name}}_period + 1, i);
    int low = iLowest(TradeSymbol, {{period}}, MODE_LOW, {{name}}_period + 1, i);
    if(high < 0 || low < 0) return false;
    {{name}}_up[i] = 100.0 * ({{name}}_period - (high - i)) / {{name}}_period;
    {{name}}_down[i] = 100.0 * ({{name}}_period - (low - i)) / {{name}}_period;
}
