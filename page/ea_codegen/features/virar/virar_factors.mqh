double lotFactor = Brain_GetLotMultiplier(direction);
if(lotFactor != 1.0)
{
    double formLot = lot;
    double leastLot = MathMax(SymbolInfoDouble(TradeSymbol, SYMBOL_VOLUME_MIN), 0.01);
    lot = VolumeToStep(formLot * lotFactor);
    if(lot >= leastLot)
    {
        if(Brain_LogJournal) PrintFormat("BRAIN v4.0: Lot %.2f -> %.2f (mult=%.3fx)", formLot, lot, lotFactor);
    }
    else if(Brain_AllowMicroLot)
    {
        // The lot of the form can itself be below 0.01, where the broker takes such lots
        lot = MathMin(leastLot, formLot);
        if(Brain_LogJournal)
            PrintFormat("BRAIN v4.0: Lot %.2f -> %.2f floor (mult=%.3fx, raw=%.3f)",
                        formLot, lot, lotFactor, formLot * lotFactor);
    }
    else
    {
        RefuseEntry("Virar.MicroLotReject");
        if(Brain_LogJournal)
            PrintFormat("BRAIN v4.0: Trade skipped - rationalized lot %.3f below broker min, Brain_AllowMicroLot=false",
                        formLot * lotFactor);
        return;
    }
}
double slFactor = Brain_GetSLMultiplier();
if(sl > 0 && slFactor != 1.0)
{
    sl = EnforceStopsLevel(price, price + (sl - price) * slFactor, true, isBuy, digits);
    if(Brain_LogJournal) PrintFormat("BRAIN v4.0: SL adjusted by %.2fx", slFactor);
}
double tpFactor = Brain_GetTPMultiplier();
if(tp > 0 && tpFactor != 1.0)
{
    tp = EnforceStopsLevel(price, price + (tp - price) * tpFactor, false, isBuy, digits);
    if(Brain_LogJournal) PrintFormat("BRAIN v4.0: TP adjusted by %.2fx", tpFactor);
}
