// {{about}}. Looks far back, so that neither a restart nor hours without signals change it.
bool Adv_{{id}}()
{
    // Only the first bar at the second level can end it
    if({{series}}[1] {{short}} {{to}} || ({{series}}[2] {{beyond}}= {{to}} && {{series}}[3] {{beyond}} {{from}})) return false;
    {{readFurther}}
    int began = 0; // the bar that has crossed the first level
    int bar = ArraySize({{line}}) - 1;
    // The first bars of a young history have no value
    while(bar > 0 && ({{line}}[bar] == 0 || MathAbs({{line}}[bar]) == EMPTY_VALUE)) bar--;
    while(--bar > 0)
    {
        double now = {{line}}[bar];
        double before = {{line}}[bar + 1];
        if(began - bar > {{expiry}}) began = 0;
        if(began == 0 && before {{short}}= {{from}} && now {{beyond}} {{from}}) began = bar;
        else if(began > 0 && now {{beyond}}= {{to}})
        {
            if(bar == 1)
            {
                {{measure}}
                return travel {{condition}};
            }
            began = 0;
        }
    }
    return false;
}
