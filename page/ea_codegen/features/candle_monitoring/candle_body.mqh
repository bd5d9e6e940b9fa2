if(body {{operator}} {{limit}})
{
    Print("{{percent}}%: Body too {{size}} (", body, " {{operator}} {{limit}} pts)");
    CloseWholeTrade(PositionGetInteger(POSITION_TICKET));
    return;
}
