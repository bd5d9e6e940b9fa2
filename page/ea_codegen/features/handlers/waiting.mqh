// The terminal removes a program that fails to start. On an account that the trader only looks at, this one stays and waits:
// back on its own account, it has to manage what is open there.
bool isProgramWaiting = false;
bool isSymbolMissing = false;

int OnInit()
{
    bool canWait = isProgramWaiting || UninitializeReason() == REASON_ACCOUNT;
    isSymbolMissing = !SymbolSelect(TradeSymbol, true);
    int result = StartProgram();
    isProgramWaiting = canWait && result != INIT_SUCCEEDED;
    return isProgramWaiting ? INIT_SUCCEEDED : result;
}

// False while the program waits. The symbols of a new account can be listed a moment after its start.
bool HasStarted()
{
    if(isSymbolMissing && SymbolSelect(TradeSymbol, true)) OnInit();
    return !isProgramWaiting;
}
