// A new trade needs one of the ticked patterns on the last closed bar; a side without any is free
bool CandlePatternGateOK(bool isBuy)
{
    if(isBuy)
    {
        {{buy}}
    }
    {{sell}}
}
