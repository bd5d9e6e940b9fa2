#property copyright "Another author"
input double Lots = 0.1;   // Volume
input int    Magic = 777;  // Magic number
input string Plan = "";    // "BUY 05:00,SELL 05:10"
input bool   IsLonely = false;

// No GridLevel is planned.
int OnInit()
  {
   return(INIT_SUCCEEDED);
  }

bool IsNow(string what)
  {
   static string done="";
   string now=what+TimeToString(TimeCurrent(),TIME_MINUTES);
   if(StringFind(Plan,now)<0 || StringFind(done,now)>=0) return(false);
   done+=now;
   return(true);
  }

void EnterLong(int magic)
  {
   MqlTradeRequest request={};
   MqlTradeResult  result={};
   request.action=TRADE_ACTION_DEAL;
   request.symbol=_Symbol;
   request.volume=Lots;
   request.type=ORDER_TYPE_BUY;
   request.price=SymbolInfoDouble(_Symbol,SYMBOL_ASK);
   if(magic>0) request.magic=Magic;
   if(!OrderSend(request,result))
      Print("refused ",result.retcode);
  }

void EnterShort()
  {
   MqlTradeRequest request={};
   MqlTradeResult  result={};
   request.action=TRADE_ACTION_DEAL;
   request.symbol=_Symbol;
   request.volume=Lots;
   request.type=ORDER_TYPE_SELL;
   request.price=SymbolInfoDouble(_Symbol,SYMBOL_BID);
   request.magic=Magic;
   if(!OrderSend(request,result))
      Print("refused ",result.retcode);
  }

int CountPositions()
  {
   int count=0;
   for(int i=PositionsTotal()-1;i>=0;i--)
     {
      if(PositionGetSymbol(i)==_Symbol)
         count++;
     }
   return(count);
  }

void OnTick()
  {
   if(IsNow("STRANGER ")) EnterLong(0);
   if(IsLonely && CountPositions()>0) return;
   if(IsNow("BUY ")) EnterLong(Magic);
   if(IsNow("SELL ")) EnterShort();
  }
