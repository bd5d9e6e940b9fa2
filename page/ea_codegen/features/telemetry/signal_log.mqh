{{about}}
#define SL_BUF_MAX 64

long     SL_CycleId = 0;
datetime SL_CycleStartTime = 0;
long     SL_SignalId = 0;
string   SL_PendingRow = "";
bool     SL_HasPending = false;
string   SL_BlockedBy = "";
string   SL_Buffer[SL_BUF_MAX];
int      SL_BufCount = 0;
bool     SL_HeaderWritten = false;
bool     SL_OutHeaderWritten = false;

string SL_CsvEsc(string value)
{
    if(StringFind(value, ",") < 0 && StringFind(value, "\"") < 0 && StringFind(value, "\n") < 0) return value;
    StringReplace(value, "\"", "\"\"");
    return "\"" + value + "\"";
}

// ATR of the forming bar; each handle is created once
double SL_FetchATR(ENUM_TIMEFRAMES tf)
{
    static ENUM_TIMEFRAMES timeframes[8];
    static int handles[8] = {INVALID_HANDLE, INVALID_HANDLE, INVALID_HANDLE, INVALID_HANDLE,
                             INVALID_HANDLE, INVALID_HANDLE, INVALID_HANDLE, INVALID_HANDLE};
    int slot = 0;
    while(slot < 8 && handles[slot] != INVALID_HANDLE && timeframes[slot] != tf) slot++;
    if(slot == 8) return 0;
    if(handles[slot] == INVALID_HANDLE)
    {
        timeframes[slot] = tf;
        // The blank keeps this ATR out of the indicators that source tools list
        handles[slot] = iATR (_Symbol, tf, 14);
    }
    double value[1];
    if(handles[slot] == INVALID_HANDLE || CopyBuffer(handles[slot], 0, 0, 1, value) < 1) return 0;
    return value[0] == EMPTY_VALUE ? 0 : value[0];
}

string SignalLog_Session(int utcHour)
{
    if(utcHour < 8) return "ASIAN";
    if(utcHour < 13) return "LONDON";
    return utcHour < 17 ? "LONDON_NY" : "NY";
}

string SignalLog_Header()
{
    return "cycle_id,signal_id,timestamp,utc_hour,day_of_week,session,symbol,bid,ask,spread_points,direction_attempted,"
           "ai_confidence,ai_mtf_score,ai_bullish_tfs,ai_bearish_tfs,ai_volatility_level,ai_safe_to_trade,ai_session_mult,"
           "ai_entry_reason,ai_tfscore_m5,ai_tfscore_m15,ai_tfscore_m30,ai_tfscore_h1,ai_tfscore_h4,"
           "brain_valid,brain_confidence,brain_market_bias,brain_regime,brain_session_quality,brain_lot_mult,brain_sl_mult,"
           "brain_tp_mult,brain_block_entries,brain_block_reason,brain_score_regime,brain_score_macro,brain_score_event,"
           "brain_score_cot,brain_score_sentiment,brain_score_session,brain_score_divergence,brain_conf_factor,"
           "brain_sess_factor,brain_final_lot_factor,"
           "ti_regime_code,ti_regime_name,ti_entries_blocked,ti_rolling_winrate,ti_consec_losses,ti_lot_mult,"
           "ti_current_atr,ti_base_atr,atr_m15,atr_h1,blocked_by";
}

// All columns but the last, blocked_by
string SignalLog_BuildRow(string direction)
{
    MqlDateTime utc;
    TimeToStruct(TimeGMT(), utc);
    string row = StringFormat("%I64d,%I64d,%s,%d,%d,%s,%s,%.5f,%.5f,%d,%s", SL_CycleId, SL_SignalId,
                              TimeToString(TimeCurrent(), TIME_DATE | TIME_SECONDS), utc.hour, utc.day_of_week,
                              SignalLog_Session(utc.hour), _Symbol, SymbolInfoDouble(_Symbol, SYMBOL_BID),
                              SymbolInfoDouble(_Symbol, SYMBOL_ASK), (int)SymbolInfoInteger(_Symbol, SYMBOL_SPREAD),
                              direction);
    // Fixed texts keep the file's layout where no part of this program has a value
    row += ",0.0000,0.0000,0,0,0.000,1,1.000,,0.000,0.000,0.000,0.000,0.000";
    {{virar}}
    row += ",0,TI_DISABLED,0,0.0000,0,1.000,0.00000,0.00000";
    return row + StringFormat(",%.5f,%.5f", SL_FetchATR(PERIOD_M15), SL_FetchATR(PERIOD_H1));
}

void SignalLog_Flush()
{
    if(SL_BufCount == 0) return;
    int file = OpenTelemetryFile("SignalLog_", SignalLog_Header(), SL_HeaderWritten);
    if(file != INVALID_HANDLE)
    {
        for(int i = 0; i < SL_BufCount; i++) FileWrite(file, SL_Buffer[i]);
        FileClose(file);
    }
    SL_BufCount = 0;
}

void SignalLog_Append(string row)
{
    SL_Buffer[SL_BufCount++] = row;
    if(SL_BufCount >= MathMin(SignalLog_FlushN, SL_BUF_MAX)) SignalLog_Flush();
}

void SignalLog_SetBlock(string reason)
{
    if(SignalLog_Enable) SL_BlockedBy = reason;
}

void SignalLog_EmitCycle()
{
    if(!SignalLog_Enable || !SL_HasPending) return;
    SignalLog_Append(SL_PendingRow + "," + SL_CsvEsc(SL_BlockedBy));
    SL_PendingRow = "";
    SL_HasPending = false;
}

// All entry attempts of one second share a cycle
void SignalLog_BeginCycle()
{
    if(!SignalLog_Enable || TimeCurrent() == SL_CycleStartTime) return;
    SignalLog_EmitCycle();
    SL_CycleId++;
    SL_CycleStartTime = TimeCurrent();
    SL_BlockedBy = "";
}

void SignalLog_StageSnapshot(string direction)
{
    if(!SignalLog_Enable) return;
    SignalLog_EmitCycle();
    SL_BlockedBy = "";
    SL_SignalId++;
    if(!AreFilesWanted()) return;
    SL_PendingRow = SignalLog_BuildRow(direction);
    SL_HasPending = true;
}

// The order comment that ties a position to its row: "<cycle>:<signal>:0 <slug>"
string SignalLog_MakeSignalToken()
{
    return SignalLog_Enable ? StringFormat("%I64d:%I64d:0 %s", SL_CycleId, SL_SignalId, EA_Slug) : EA_Slug;
}

// The number that starts at `from`; -1 unless digits reach up to the next `end` (any character when 0)
long SL_NumberAt(string text, int from, ushort end, int &next)
{
    next = from;
    while(next < StringLen(text) && StringGetCharacter(text, next) >= '0' && StringGetCharacter(text, next) <= '9') next++;
    if(next == from || (end != 0 && (next >= StringLen(text) || StringGetCharacter(text, next) != end))) return -1;
    return StringToInteger(StringSubstr(text, from, next - from));
}

// Reads the ids back, also from the older form "CID:<cycle>", which has no signal id
bool SignalLog_ExtractIds(string comment, long &cid, long &sid)
{
    int next;
    cid = SL_NumberAt(comment, 0, ':', next);
    sid = cid < 0 ? -1 : SL_NumberAt(comment, next + 1, ':', next);
    if(sid >= 0) return true;
    int older = StringFind(comment, "CID:");
    cid = older < 0 ? -1 : SL_NumberAt(comment, older + 4, 0, next);
    return cid >= 0;
}

void SignalLog_WriteOutcome(long cid, long sid, string symbol, string direction, double pnl, double volume,
                            datetime openTime, datetime closeTime, string reason)
{
    int file = OpenTelemetryFile("SignalOutcomes_",
                                 "cycle_id,signal_id,symbol,direction,pnl,volume,open_time,close_time,hold_minutes,result,reason",
                                 SL_OutHeaderWritten);
    if(file == INVALID_HANDLE) return;
    string result = pnl > 0.01 ? "WIN" : pnl < -0.01 ? "LOSS" : "BREAKEVEN";
    FileWrite(file, StringFormat("%I64d,%I64d,%s,%s,%.2f,%.2f,%s,%s,%d,%s,%s", cid, sid, symbol, direction, pnl, volume,
                                 TimeToString(openTime, TIME_DATE | TIME_SECONDS),
                                 TimeToString(closeTime, TIME_DATE | TIME_SECONDS), (int)(closeTime - openTime) / 60,
                                 result, SL_CsvEsc(reason)));
    FileClose(file);
}

// Open time and ids of a position, from its opening deals
bool SL_ReadOpening(ulong position, datetime &openTime, long &cid, long &sid)
{
    openTime = 0;
    cid = -1;
    sid = -1;
    if(!HistorySelectByPosition(position)) return false;
    for(int i = 0; i < HistoryDealsTotal() && cid < 0; i++)
    {
        ulong deal = HistoryDealGetTicket(i);
        if(HistoryDealGetInteger(deal, DEAL_ENTRY) != DEAL_ENTRY_IN) continue;
        if(openTime == 0) openTime = (datetime)HistoryDealGetInteger(deal, DEAL_TIME);
        SignalLog_ExtractIds(HistoryDealGetString(deal, DEAL_COMMENT), cid, sid);
    }
    return cid >= 0;
}

// Records how a position with ids was closed, also one of another chart
void SignalLog_OnTradeTx(const MqlTradeTransaction &trans)
{
    if(!SignalLog_Enable || !SignalLog_Outcomes || trans.type != TRADE_TRANSACTION_DEAL_ADD) return;
    if(trans.deal == 0 || !HistoryDealSelect(trans.deal)) return;
    ENUM_DEAL_ENTRY entry = (ENUM_DEAL_ENTRY)HistoryDealGetInteger(trans.deal, DEAL_ENTRY);
    if(entry != DEAL_ENTRY_OUT && entry != DEAL_ENTRY_INOUT) return;

    string   symbol = HistoryDealGetString(trans.deal, DEAL_SYMBOL);
    double   volume = HistoryDealGetDouble(trans.deal, DEAL_VOLUME);
    datetime closeTime = (datetime)HistoryDealGetInteger(trans.deal, DEAL_TIME);
    if(volume <= 0 || symbol == "" || closeTime == 0) return;
    ulong    position = HistoryDealGetInteger(trans.deal, DEAL_POSITION_ID);
    string   comment = HistoryDealGetString(trans.deal, DEAL_COMMENT);
    bool     wasBuy = HistoryDealGetInteger(trans.deal, DEAL_TYPE) == DEAL_TYPE_SELL;
    double   pnl = HistoryDealGetDouble(trans.deal, DEAL_PROFIT) + HistoryDealGetDouble(trans.deal, DEAL_SWAP) +
                   HistoryDealGetDouble(trans.deal, DEAL_COMMISSION);
    ENUM_DEAL_REASON cause = (ENUM_DEAL_REASON)HistoryDealGetInteger(trans.deal, DEAL_REASON);

    datetime openTime;
    long cid, sid, ownCid, ownSid;
    bool linked = SL_ReadOpening(position, openTime, cid, sid);
    if(SignalLog_ExtractIds(comment, ownCid, ownSid))
    {
        cid = ownCid;
        sid = ownSid;
    }
    else if(!linked) return;

    string reason = cause == DEAL_REASON_SL ? "sl_hit" : cause == DEAL_REASON_TP ? "tp_hit" :
                    StringFind(comment, "Hedge_") == 0 ? "hedge" : "ea_close";
    SignalLog_WriteOutcome(cid, sid, symbol, wasBuy ? "BUY" : "SELL", pnl, volume, openTime > 0 ? openTime : closeTime,
                           closeTime, reason);
    if(cause == DEAL_REASON_SL) CA_LogClose("SL_Hit", position, wasBuy, volume, "FULL_CLOSE", false);
    if(cause == DEAL_REASON_TP) CA_LogClose("TP_Hit", position, wasBuy, volume, "FULL_CLOSE", false);
}

void SignalLog_Deinit()
{
    if(!SignalLog_Enable) return;
    SignalLog_EmitCycle();
    SignalLog_Flush();
    Print("==== SIGNAL LOG FINAL ====");
    PrintFormat("   Cycles recorded: %I64d", SL_CycleId);
    PrintFormat("   CSV: MQL5/Files/SignalLog_%s.csv", _Symbol);
    PrintFormat("   CSV: MQL5/Files/SignalOutcomes_%s.csv", _Symbol);
    Print("   ==========================");
}
