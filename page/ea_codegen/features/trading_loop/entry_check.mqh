void Check{{Side}}Entry()
{
    {{gates}}

    {{rows}}
    bool {{side}}Signal = {{expression}};
    {{adjust}}
    if({{side}}Signal)
    {
        Print("{{SIDE}} ENTRY SIGNAL");
        OpenTrade(ORDER_TYPE_{{SIDE}});
    }
}
