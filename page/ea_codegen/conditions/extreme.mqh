// {{about}}
bool Adv_{{id}}()
{
    if(ArraySize({{series}}) < {{bars}}) return false;
    double now = {{series}}[1];
    double before = {{series}}[2];
    double extreme = {{series}}[{{search}}({{series}}, 2, {{lookback}})];
    return {{left}};
}
