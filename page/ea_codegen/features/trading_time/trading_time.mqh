// Says each message once a day
void TradingTimeNote(int index, string message)
{
    static long noted[{{notes}}];
    long today = TimeCurrent() / 86400;
    if(noted[index] == today) return;
    noted[index] = today;
    Print(message);
}

{{newsFunction}}

// While this is false no new trade opens and no signal is read. Open positions stay managed, also by hedges.
bool IsTradingTimeAllowed()
{
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    {{times}}
    return {{result}};
}
