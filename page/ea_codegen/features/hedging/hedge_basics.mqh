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
