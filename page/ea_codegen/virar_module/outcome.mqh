// Reports each closing deal of the account, whoever opened the position
void Brain_OnTradeTransaction(const MqlTradeTransaction &trans, const MqlTradeRequest &request, const MqlTradeResult &result)
{
    if(!g_B4Ready || trans.type != TRADE_TRANSACTION_DEAL_ADD || !HistoryDealSelect(trans.deal)) return;
    if(HistoryDealGetInteger(trans.deal, DEAL_ENTRY) == DEAL_ENTRY_OUT) Brain4_RecordOutcome(trans.deal);
}

void Brain4_RecordOutcome(ulong deal)
{
    long position = HistoryDealGetInteger(deal, DEAL_POSITION_ID);
    double pnl = NormalizeDouble(HistoryDealGetDouble(deal, DEAL_PROFIT) + HistoryDealGetDouble(deal, DEAL_SWAP) +
                                 HistoryDealGetDouble(deal, DEAL_COMMISSION), 2);
    string outcome = pnl > 0.01 ? "WIN" : pnl < -0.01 ? "LOSS" : "BREAKEVEN";
    int known = Brain4_StateFind(position);
    if(Brain_LogJournal)
        PrintFormat("BRAIN v4.0: Trade #%I64d closed, PnL:%.2f, %s", position, pnl,
                    known >= 0 ? "state found" : "no state (fuzzy fallback)");

    if(!MQLInfoInteger(MQL_TESTER))
    {
        if(!Brain_AllowOutcomeReporting || ULVR_RUNTIME_KEY == "") return;
        string body = Brain4_OutcomeBody(deal, position, pnl, outcome, known);
        string reply;
        int status = -1;
        ResetLastError();
        // While the service is silent or fails, many closings at once would each hold up the ticks for ten seconds
        if(Brain4_IsIntervalOver(g_B4SilentAt))
            status = Brain4_Post("/brain-record-outcome", body, reply);
        int error = GetLastError();
        if(status != 200)
        {
            if(Brain_LogJournal)
                PrintFormat("BRAIN v4.0: Outcome report failed HTTP=%d err=%d (state kept for next attempt)", status, error);
            return;
        }
        if(Brain_LogJournal) PrintFormat("BRAIN v4.0: Outcome reported pos=%I64d %s %.2f", position, outcome, pnl);
    }
    if(known >= 0 && Brain4_IsOwnAndClosed(position, deal)) Brain4_StateDelete(known);
}

// The report to the service. Its direction is that of the position: a SELL deal closes a BUY.
string Brain4_OutcomeBody(ulong deal, long position, double pnl, string outcome, int known)
{
    double volume = HistoryDealGetDouble(deal, DEAL_VOLUME);
    long closeTime = HistoryDealGetInteger(deal, DEAL_TIME);
    long openTime = known >= 0 ? (long)g_B4State[known].open_time : closeTime;
    string body = StringFormat("{\"runtime_key\":%s,\"ticket\":\"%I64d\",\"symbol\":%s,\"direction\":\"%s\"",
                               Brain4_Quoted(ULVR_RUNTIME_KEY), position,
                               Brain4_Quoted(HistoryDealGetString(deal, DEAL_SYMBOL)),
                               HistoryDealGetInteger(deal, DEAL_TYPE) == DEAL_TYPE_SELL ? "BUY" : "SELL");
    body += StringFormat(",\"open_time\":%I64d,\"close_time\":%I64d,\"hold_minutes\":%I64d", openTime, closeTime,
                         (closeTime - openTime) / 60);
    body += StringFormat(",\"pnl\":%.2f,\"pnl_per_lot\":%.2f,\"lots\":%.2f,\"result\":\"%s\"", pnl,
                         volume > 0 ? pnl / volume : 0, volume, outcome);
    if(known >= 0) body += Brain4_Snapshot(g_B4State[known].view);
    return body + "}";
}

string Brain4_Snapshot(const BrainPayload4 &view)
{
    string text = view.prediction_id == "" ? "" : ",\"prediction_id\":" + Brain4_Quoted(view.prediction_id);
    text += StringFormat(",\"entry_snapshot\":{\"market_bias\":%s,\"confidence\":%.2f,\"regime\":%s,\"session_quality\":%.2f",
                         Brain4_Quoted(view.market_bias), view.confidence, Brain4_Quoted(view.regime), view.session_quality);
    text += StringFormat(",\"lot_multiplier\":%.3f,\"sl_multiplier\":%.3f,\"tp_multiplier\":%.3f", view.lot_multiplier,
                         view.sl_multiplier, view.tp_multiplier);
    text += StringFormat(",\"score_regime\":%.1f,\"score_macro\":%.1f,\"score_event\":%.1f,\"score_cot\":%.1f",
                         view.score_regime, view.score_macro, view.score_event, view.score_cot);
    return text + StringFormat(",\"score_sentiment\":%.1f,\"score_session\":%.1f,\"score_divergence\":%.1f}",
                               view.score_sentiment, view.score_session, view.score_divergence);
}

// Whether this program opened the position and nothing was left of it after a deal. Later parts can have closed while the
// report waited for its answer: they are still to be reported.
bool Brain4_IsOwnAndClosed(long position, ulong lastDeal)
{
    if(!HistorySelectByPosition(position)) return false;
    double left = 0;
    bool isOwn = false;
    for(int i = HistoryDealsTotal() - 1; i >= 0; i--)
    {
        ulong deal = HistoryDealGetTicket(i);
        if(deal > lastDeal) continue;
        bool isOpening = HistoryDealGetInteger(deal, DEAL_ENTRY) == DEAL_ENTRY_IN;
        left += HistoryDealGetDouble(deal, DEAL_VOLUME) * (isOpening ? 1 : -1);
        if(isOpening && HistoryDealGetInteger(deal, DEAL_MAGIC) == MagicNumber) isOwn = true;
    }
    // Volumes are decimals: three times 0.1 is not quite 0.3
    return isOwn && left < SymbolInfoDouble(TradeSymbol, SYMBOL_VOLUME_STEP) / 2;
}
