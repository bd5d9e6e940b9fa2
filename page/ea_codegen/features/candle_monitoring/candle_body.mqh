if(body {{operator}} {{limit}})
{
    Print("{{percent}}%: Body too {{size}} (", body, " {{operator}} {{limit}} pts)");
    CloseTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
