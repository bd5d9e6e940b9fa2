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
    return ticket > 0 && !SelectPosition(ticket) && OpenVolume(ticket) == 0;
}
