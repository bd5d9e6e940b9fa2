// {{words}}
bool Is{{Side}}HedgeExitSignal()
{
    static int handle = INVALID_HANDLE;
    if(handle == INVALID_HANDLE) handle = {{handle}};
    {{copies}}
    return {{test}};
}
