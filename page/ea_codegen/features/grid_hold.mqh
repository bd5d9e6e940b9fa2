if({{side}}GridInitialized)
{
    if(CountGridPositions({{isBuy}}) > 0) return;
    {{side}}GridInitialized = false;
    {{side}}GridCount = 0;
    Print("Grid {{SIDE}} cycle complete — reset for next entry signal");
}
