if(CountOpenPositions(POSITION_TYPE_{{SIDE}}) >= Max{{Side}}Positions)
{
    GateAudit_Block(GATE_POSITION_MAX_{{SIDE}});
    Print("Maximum {{SIDE}} positions reached (", Max{{Side}}Positions, ") - Entry blocked");
    return;
}
