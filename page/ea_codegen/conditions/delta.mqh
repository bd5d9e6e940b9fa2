// {{about}}
bool Adv_{{id}}()
{
    if(ArraySize({{series}}) < {{bars}}) return false;
    double change = {{series}}[1] - {{series}}[{{from}}];
    return {{change}} {{condition}};
}
