// News calendar of {{date}}, times in UTC. Events: {{count}}. True while one of them is near. The
// Strategy Tester takes the server's clock for UTC: there the pauses are shifted by the server's time zone.
bool IsNewsTime()
{
    static const datetime times[] =
    {
        {{times}}
    };
    static const string names[] =
    {
        {{names}}
    };
    static bool hasExpired = false;
    static datetime lastNote = 0;
    datetime now = TimeGMT();
    datetime last = times[ArrayMaximum(times)];
    if(!hasExpired && now > last + 86400)
    {
        hasExpired = true;
        Print("NEWS FILTER: baked calendar expired (last event ", TimeToString(last),
              " UTC) — rebuild the EA for current news protection");
    }
    for(int i = 0; i < ArraySize(times); i++)
    {
        long minutes = ((long)times[i] - (long)now) / 60;
        if(minutes > {{before}} || minutes < -{{after}}) continue;
        if(TimeCurrent() >= lastNote + 120)
        {
            lastNote = TimeCurrent();
            if(minutes > 0) Print("NEWS FILTER: ", names[i], " in ", minutes, " minutes - NO TRADING");
            else Print("NEWS FILTER: ", names[i], " was ", -minutes, " minutes ago - NO TRADING");
        }
        return true;
    }
    return false;
}
