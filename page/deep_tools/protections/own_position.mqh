ulong ticket = PositionGetTicket(i);
if(ticket == 0 || PositionGetString(POSITION_SYMBOL) != {{symbol}}) continue;
if(PositionGetInteger(POSITION_MAGIC) != (long){{magic}}) continue;
