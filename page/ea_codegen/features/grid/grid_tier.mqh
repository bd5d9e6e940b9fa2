// {{SIDE}} Tier {{n}}: {{count}} positions @ {{spacing}} {{method}}, {{lotSize}} lots
for(int i = 0; i < {{tier}}Count && {{tier}}Spacing > 0 && !IsGridFull(gridIndex); i++)
{
    cumulativeDistance += {{tier}}Spacing;
    SetLevel({{side}}GridLevels[gridIndex++], {{n}}, PriceToStep(start {{away}} cumulativeDistance * spacingUnit),
             {{tier}}LotSize, {{tier}}TP1, {{tier}}SL1, {{tier}}TP2, {{tier}}SL2,
             {{tier}}TP1Pct, {{tier}}TP2Pct);
}
