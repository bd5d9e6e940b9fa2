// {{about}}, judged once for each closed bar
void AdvT_{{id}}()
{
    datetime closed = iTime(TradeSymbol, {{period}}, 1);
    if(closed == g_advT_{{id}}_bar) return;
    g_advT_{{id}}_bar = closed;
    g_advT_{{id}}_fired = false;
    double now = {{series}}[1];
    double before = {{series}}[2];

    if(g_advT_{{id}}_armed && ++g_advT_{{id}}_age > {{expiry}}) g_advT_{{id}}_armed = false;
    if(g_advT_{{id}}_armed && now {{beyond}}= {{to}})
    {
        {{measure}}
        g_advT_{{id}}_fired = true;
        g_advT_{{id}}_armed = false;
    }
    else if(!g_advT_{{id}}_armed && before {{short}}= {{from}} && now {{beyond}} {{from}})
    {
        g_advT_{{id}}_armed = true;
        g_advT_{{id}}_anchor = iClose(TradeSymbol, {{period}}, 1);
        g_advT_{{id}}_age = 0;
    }
}
