int {{handle}} = INVALID_HANDLE;

// {{words}}
bool Is{{Side}}HedgeExitSignal()
{
    if({{handle}} == INVALID_HANDLE) {{handle}} = {{indicator}};
    {{copies}}
    return {{test}};
}
