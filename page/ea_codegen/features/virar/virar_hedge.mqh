string direction = request.type == ORDER_TYPE_BUY ? "BUY" : "SELL";
string name = ticket > 0 ? StringFormat("Hedge %s for ticket #%I64u", direction, ticket) : "Cumulative hedge " + direction;
if(!AdjustExtraOrder(request, name))
{
    if(!IsRefusalKnown()) hedgeRefusedAt = TimeCurrent();
    return false;
}
