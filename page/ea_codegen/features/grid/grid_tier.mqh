// {{SIDE}} Tier {{n}}: {{count}} positions @ {{spacing}} {{method}}, {{lotSize}} lots
for(int i = 0; i < {{tier}}Count && {{tier}}Spacing > 0 && !IsGridFull(gridIndex); i++)
{
    cumulativeDistance += {{tier}}Spacing;
    SetLevel({{side}}GridLevels[gridIndex++], isBuy, {{n}}, PriceToStep(start {{away}} cumulativeDistance * {{side}}GridUnit));
}
