// Runs code of your own before an entry. It may change the stop and the target. The entry is dropped when the code returns
// false or clears the order's own signal.
bool IsTradeWanted(ENUM_ORDER_TYPE orderType, double price, double point, int digits, double &sl, double &tp)
{
    bool buySignal = orderType == ORDER_TYPE_BUY;
    bool sellSignal = orderType == ORDER_TYPE_SELL;
    //--- User Pre-Trade Code
    {{code}}
    return orderType == ORDER_TYPE_BUY ? buySignal : sellSignal;
}
