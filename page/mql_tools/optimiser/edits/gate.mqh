// {{mark}}: true while no new trades are wanted
bool {{name}}()
{
    if(!{{input}}) return false;
    int {{list}}[]={{{blocked}}};{{note}}
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    for(int i = ArraySize({{list}}) - 1; i >= 0; i--)
        if(now.{{field}} == {{list}}[i]) return true;
    return false;
}
