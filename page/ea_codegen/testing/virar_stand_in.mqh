input group "=== VIRAR INTELLIGENCE ==="
input bool Brain_Enable = true;
input int Brain_SynthesisInterval = 60;
input int Brain_WarmupMinutes = 30;
input bool Brain_ApplyLotMult = true;
input bool Brain_ApplySLMult = true;
input bool Brain_ApplyTPMult = true;
input bool Brain_BlockOnEvents = true;
input bool Brain_DrawdownProtect = true;
input double Brain_DDThreshPct = 5;
input bool Brain_LogJournal = true;
input string Brain_WorkerURL = "";
input bool Brain_EnableGate5 = true;
input double Brain_DirectionalBiasReduction = 0.5;
input bool Brain_AllowOutcomeReporting = true;
input bool Brain_AllowMicroLot = true;

// Answers of the module that a trial sets
input int Brain_TestAllows = 1000000; // so many orders, then the module refuses
input double Brain_TestLot = 1;
input double Brain_TestSL = 1;
input double Brain_TestTP = 1;

struct BrainSynthesis
{
    bool valid;
    double confidence;
    string market_bias;
    string regime;
    double session_quality;
    double lot_multiplier;
    double sl_multiplier;
    double tp_multiplier;
    bool block_entries;
    string block_reason;
    double score_regime;
    double score_macro;
    double score_event;
    double score_cot;
    double score_sentiment;
    double score_session;
    double score_divergence;
};
BrainSynthesis g_Brain;

bool Brain_OnInit()
{
    Print("Virar: init");
    return true;
}
void Brain_OnDeinit() { Print("Virar: deinit"); }
void Brain_OnTick() {}
bool Brain_CanOpenNew(string direction = "BUY")
{
    GateAudit_BeginCycle();
    GateAudit_MaybeReport();
    SignalLog_BeginCycle();
    SignalLog_StageSnapshot(direction);
    Print("Virar: asked for ", direction);
    static int allowed = 0;
    if(allowed++ < Brain_TestAllows)
    {
        GateAudit_Pass(GATE_BRAIN_BLOCK_ENTRY);
        return true;
    }
    GateAudit_Block(GATE_BRAIN_BLOCK_ENTRY);
    SignalLog_SetBlock("Virar.BlockEntries");
    SignalLog_EmitCycle();
    return false;
}
double Brain_GetLotMultiplier(string direction) { return Brain_TestLot; }
double Brain_GetSLMultiplier() { return Brain_TestSL; }
double Brain_GetTPMultiplier() { return Brain_TestTP; }
void Brain4_StateSave(ulong orderTicket, ulong dealTicket, string direction) { Print("Virar: saved ", direction); }
void Brain_OnTradeTransaction(const MqlTradeTransaction &trans, const MqlTradeRequest &request, const MqlTradeResult &result) {}
