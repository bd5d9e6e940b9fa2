string g_CA_PendingTrigger = "";
bool   g_CA_HeaderWritten = false;

long CA_LookupCID(ulong ticket)
{
    datetime openTime;
    long cid, sid;
    return SL_ReadOpening(ticket, openTime, cid, sid) ? cid : -1;
}

double CA_Share(double move, double from, double to)
{
    return from > 0 && to > 0 && from != to ? 100 * move / MathAbs(from - to) : 0;
}

// Selects the position, so callers read what they need of their own selected position before they call
void CA_LogClose(string trigger, ulong ticket, bool isBuy, double volumeClosed, string action, bool simulated)
{
    if(!CloseAttribution_Enable) return;
    int file = OpenTelemetryFile("CloseAttribution_",
                                 "time,cid,ticket,trigger,action,side,vol_closed,profit_now,open_time,hold_sec,open_price,"
                                 "cur_price,sl,tp,sl_dist_pct,tp_dist_pct,score_at_close,simulated",
                                 g_CA_HeaderWritten);
    if(file == INVALID_HANDLE) return;
    double profit = 0, open = 0, current = 0, sl = 0, tp = 0;
    datetime openTime = 0;
    if(ticket > 0 && SelectKnownPosition(ticket))
    {
        profit = PositionGetDouble(POSITION_PROFIT);
        open = PositionGetDouble(POSITION_PRICE_OPEN);
        current = SymbolInfoDouble(PositionGetString(POSITION_SYMBOL), isBuy ? SYMBOL_BID : SYMBOL_ASK);
        sl = PositionGetDouble(POSITION_SL);
        tp = PositionGetDouble(POSITION_TP);
        openTime = (datetime)PositionGetInteger(POSITION_TIME);
    }
    double gain = isBuy ? current - open : open - current;
    FileWrite(file, StringFormat("%s,%I64d,%I64u,%s,%s,%s,%.2f,%.2f,%s,%d,%.5f,%.5f,%.5f,%.5f,%.2f,%.2f,0.00,%d",
                                 TimeToString(TimeCurrent(), TIME_DATE | TIME_SECONDS), CA_LookupCID(ticket), ticket, trigger,
                                 action, isBuy ? "BUY" : "SELL", volumeClosed, profit,
                                 TimeToString(openTime, TIME_DATE | TIME_SECONDS),
                                 openTime > 0 ? (int)(TimeCurrent() - openTime) : 0, open, current, sl, tp,
                                 CA_Share(-gain, open, sl), CA_Share(gain, open, tp), (int)simulated));
    FileClose(file);
}

void CA_FlushPending(ulong ticket, bool isBuy, double volumeClosed, string action, bool simulated)
{
    string trigger = g_CA_PendingTrigger == "" ? "UNTAGGED" : g_CA_PendingTrigger;
    g_CA_PendingTrigger = "";
    CA_LogClose(trigger, ticket, isBuy, volumeClosed, action, simulated);
}
