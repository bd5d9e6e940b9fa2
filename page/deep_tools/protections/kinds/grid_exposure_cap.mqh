bool IsGridExposureOK()
{
   static datetime lastPrint = 0;
   if(!UseGridExposureCap) return true;
   double loss = 0;
   for(int i = PositionsTotal() - 1; i >= 0; i--)
   {
      {{ownPosition}}
      loss += MathMax(0, -PositionGetDouble(POSITION_PROFIT));
   }
   if(loss < GridMaxFloatingLoss) return true;
   if(TimeCurrent() >= lastPrint + 120)
   {
      lastPrint = TimeCurrent();
      Print("[BLUEPRINT] Grid cap: $", DoubleToString(loss, 2), " floating >= $", GridMaxFloatingLoss, " — no new tiers");
   }
   return false;
}
