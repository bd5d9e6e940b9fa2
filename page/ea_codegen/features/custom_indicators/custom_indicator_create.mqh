g_ci{{n}}_handle = iCustom(TradeSymbol, {{tf}}, {{name}}{{parameters}});
if(g_ci{{n}}_handle == INVALID_HANDLE)
{
    Print({{missing}});
    return INIT_FAILED;
}
{{series}}
Print({{loaded}});
