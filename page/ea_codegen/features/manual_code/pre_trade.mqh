// May change stop and target; clearing the order's own signal or returning false drops the entry
bool IsTradeWanted(ENUM_ORDER_TYPE orderType, double price, double point, int digits, double &sl, double &tp)
{
    bool buySignal = orderType == ORDER_TYPE_BUY;
    bool sellSignal = orderType == ORDER_TYPE_SELL;
    //--- User Pre-Trade Code
    {{code}}
    return orderType == ORDER_TYPE_BUY ? buySignal : sellSignal;
}
