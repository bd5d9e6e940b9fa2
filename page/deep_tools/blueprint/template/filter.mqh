// False while no trade may open
bool CanOpenNewTrades()
{
    if(!EnableTimeFilters) return true;
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    {{newYork}}
    {{hourCheck}}
}
