double profit = PositionGetDouble(POSITION_PROFIT);
if(profit >= {{target}})
{
    Print("{{percent}}%: Profit target hit ($", profit, " >= ${{target}})");
    CloseWholeTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
if(profit <= {{limit}})
{
    Print("{{percent}}%: Loss limit hit ($", profit, " <= ${{limit}})");
    CloseWholeTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
