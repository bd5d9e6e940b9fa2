double profit = PositionGetDouble(POSITION_PROFIT);
if(profit >= {{target}})
{
    Print("{{percent}}%: Profit target hit ($", profit, " >= ${{target}})");
    CloseTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
if(profit <= {{limit}})
{
    Print("{{percent}}%: Loss limit hit ($", profit, " <= ${{limit}})");
    CloseTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
