void PartialCloseTrade(double percentToClose)
{
    if(!SelectOwnPosition()) return;
    double volume = VolumeToStep(PositionGetDouble(POSITION_VOLUME) * percentToClose / 100);
    if(volume < MathMax(0.01, SymbolInfoDouble(TradeSymbol, SYMBOL_VOLUME_MIN))) return;
    MqlTradeResult result;
    if(ClosePosition(PositionGetInteger(POSITION_TICKET), volume, result, SlippagePoints))
        Print("Partial close: ", percentToClose, "% (", volume, " lots)");
}
