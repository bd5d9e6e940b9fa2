double profitNow = PositionGetDouble(POSITION_PROFIT);
if(profitNow >= {{least}})
{
    Print("50%: Partial close (Profit: $", profitNow, ")");
    PartialCloseTrade({{share}});
    {{afterWhole}}
}
