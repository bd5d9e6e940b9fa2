// The price move with which one lot gains or loses one unit of the account's currency
double PricePerMoney()
{
    double tickValue = SymbolInfoDouble(TradeSymbol, SYMBOL_TRADE_TICK_VALUE);
    return tickValue > 0 ? SymbolInfoDouble(TradeSymbol, SYMBOL_TRADE_TICK_SIZE) / tickValue : 1;
}
