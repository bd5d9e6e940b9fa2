// False while no trade may open
bool CanOpenNewTrades()
{
    if(!EnableTimeFilters) return true;
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    {{newYork}}
    string hours = "," + BlockedHours + ",";
    StringReplace(hours, " ", "");
    return StringFind(hours, "," + IntegerToString(now.hour) + ",") < 0;
}
