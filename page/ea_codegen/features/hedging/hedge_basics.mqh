// A hedge is known by its comment, "Hedge_" and what it protects, so that it is found again after a restart
bool IsHedge(string comment)
{
    return StringFind(comment, "Hedge_") == 0;
}

// The ticket of the position that a hedge protects; 0 when it protects a whole side
ulong ProtectedTicket(string comment)
{
    return IsHedge(comment) ? StringToInteger(StringSubstr(comment, 6)) : 0;
}

// True when a hedge protects a position that is closed, not only missing in the list for a moment
bool IsProtectedClosed(string comment)
{
    ulong ticket = ProtectedTicket(comment);
    return ticket > 0 && !SelectKnownPosition(ticket) && OpenVolume(ticket) == 0;
}

// Some servers change comments, so the terminal's global variables keep what each hedge protects, too. Their names
// begin with this text and end with the ticket of the hedge.
string HedgeNotes()
{
    return StringFormat("QV hedge %I64d ", AccountInfoInteger(ACCOUNT_LOGIN));
}

// Gives a hedge its comment back after a restart
void RecallHedge(int place)
{
    double ticket = 0;
    if(!GlobalVariableGet(HedgeNotes() + IntegerToString(ownPositions[place].id), ticket)) return;
    string side = ownPositions[place].isBuy ? "SELL" : "BUY";
    ownPositions[place].comment = ticket > 0 ? StringFormat("Hedge_%.0f", ticket) : "Hedge_Cumulative_" + side;
}
