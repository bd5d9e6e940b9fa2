// Closes the {{SIDE}} hedges that have done their work
void Check{{Side}}HedgeExit()
{
    static datetime lastReport = 0;
    double limit = -5 * {{Side}}HedgeTriggerLoss;
    for(int i = PositionsTotal() - 1; i >= 0; i--)
    {
        if(!SelectOwnPositionAt(i) || PositionGetInteger(POSITION_TYPE) != POSITION_TYPE_{{SIDE}}) continue;
        string comment = SentComment();
        if(!IsHedge(comment)) continue;
        // What is tested below can select another position
        ulong ticket = PositionGetInteger(POSITION_TICKET);
        double volume = PositionGetDouble(POSITION_VOLUME);
        double profit = PositionGetDouble(POSITION_PROFIT);

        string reason = "";
        bool isEmergency = limit < 0 && profit < limit;
        if(isEmergency)
            reason = "{{SIDE}} hedge emergency close — loss exceeds 5x trigger threshold";
        {{methods}}
        if(reason == "") continue;

        MqlTradeResult result;
        bool isClosed = ClosePosition(ticket, volume, result, SlippagePoints);
        if(!isClosed && !IsReportDue(lastReport)) continue;
        if(isEmergency) Print("{{SIDE}} HEDGE EMERGENCY CLOSE | Loss: $", profit, " | Limit: $", limit);
        if(!isClosed)
        {
            Print("{{SIDE}} HEDGE close failed: #", ticket, " err:", result.retcode);
            continue;
        }
        Print("{{SIDE}} HEDGE CLOSED: Ticket #", ticket);
        Print("   Reason: ", reason);
        Print("   Profit: $", profit);
    }
}
