// An index or a coin can have another unit under another broker's name: a stop typed for {{symbol}} would lie right beside
// the price, or out of reach. False while a distance in use is still as typed.
bool AreDistancesSet()
{
    string name = TradeSymbol;
    StringToUpper(name);
    int digits = (int)SymbolInfoInteger(TradeSymbol, SYMBOL_DIGITS);
    double known = QV_UnitSize(0, 0); // by the name alone: 0 where the digits decide
    // Without decimals both units are 1
    if(known != {{otherUnit}} || digits == 0 || QV_IsFxPair(name)) return true;

    string unset = "";
    {{distances}}
    if(unset == "") return true;
    double point = SymbolInfoDouble(TradeSymbol, SYMBOL_POINT);
    double unit = QV_UnitSize(point, digits);
    Print("ERROR: On ", TradeSymbol, " one unit is ", DoubleToString(unit, (int)MathRound(-MathLog10(unit))),
          ". Set all distances anew here: 100 becomes ", DoubleToString({{converted}}, 0),
          ". Still set for {{symbol}}: ", StringSubstr(unset, 2));
    return false;
}
