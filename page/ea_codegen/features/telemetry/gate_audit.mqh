{{about}}
{{constants}}

long     GA_Pass[GATE_COUNT];
long     GA_Block[GATE_COUNT];
long     GA_Cycles = 0;
long     GA_FullyCleared = 0;
long     GA_CyclesSinceRpt = 0;
datetime GA_LastReport = 0;
datetime GA_SessionStart = 0;
bool     GA_CSVHeaderWritten = false;

string GateAudit_Name(int gate)
{
    static const string names[GATE_COUNT] =
    {
        {{names}}
    };
    return gate >= 0 && gate < GATE_COUNT ? names[gate] : "Unknown";
}

void GateAudit_Pass(int gate)
{
    if(!GateAudit_Enable || gate < 0 || gate >= GATE_COUNT) return;
    GA_Pass[gate]++;
    if(GateAudit_VerbosePrint) Print("GA PASS: ", GateAudit_Name(gate));
}

void GateAudit_Block(int gate)
{
    if(!GateAudit_Enable || gate < 0 || gate >= GATE_COUNT) return;
    GA_Block[gate]++;
    if(GateAudit_VerbosePrint) Print("GA BLOCK: ", GateAudit_Name(gate));
}

void GateAudit_BeginCycle()
{
    if(!GateAudit_Enable) return;
    GA_Cycles++;
    GA_CyclesSinceRpt++;
    if(GA_SessionStart != 0) return;
    GA_SessionStart = TimeCurrent();
    GA_LastReport = GA_SessionStart;
}

void GateAudit_CycleFullyCleared()
{
    if(GateAudit_Enable) GA_FullyCleared++;
}

double GateAudit_Share(long part, long whole)
{
    return whole > 0 ? 100.0 * (double)part / (double)whole : 0;
}

string GateAudit_TopBlockers()
{
    int top[3] = {-1, -1, -1};
    for(int gate = 0; gate < GATE_COUNT; gate++)
    {
        int place = 0;
        while(place < 3 && top[place] >= 0 && GA_Block[gate] <= GA_Block[top[place]]) place++;
        if(place == 3 || GA_Block[gate] == 0) continue;
        for(int below = 2; below > place; below--) top[below] = top[below - 1];
        top[place] = gate;
    }
    string text = "";
    for(int place = 0; place < 3 && top[place] >= 0; place++)
    {
        int gate = top[place];
        text += StringFormat("     #%d %-22s  %I64d blocks (%.1f%% of calls)\n", place + 1, GateAudit_Name(gate),
                             GA_Block[gate], GateAudit_Share(GA_Block[gate], GA_Pass[gate] + GA_Block[gate]));
    }
    return text;
}

// The summary for the journal, or the same figures as one row of the file; empty before the first cycle
string GateAudit_BuildReport(bool asRow)
{
    if(GA_Cycles == 0) return "";
    double joint = GateAudit_Share(GA_FullyCleared, GA_Cycles);
    if(asRow)
    {
        string row = StringFormat("%s,%I64d,%I64d,%.2f", TimeToString(TimeCurrent(), TIME_DATE | TIME_SECONDS),
                                  GA_Cycles, GA_FullyCleared, joint);
        for(int gate = 0; gate < GATE_COUNT; gate++) row += StringFormat(",%I64d,%I64d", GA_Pass[gate], GA_Block[gate]);
        return row;
    }
    string text = "==== GATE AUDIT SUMMARY ====\n";
    text += StringFormat("   Symbol: %s  Session runtime: %d sec\n", _Symbol, (int)(TimeCurrent() - GA_SessionStart));
    text += StringFormat("   Total pipeline cycles: %I64d\n", GA_Cycles);
    text += StringFormat("   Fully cleared (joint pass): %I64d (%.2f%%)\n", GA_FullyCleared, joint);
    text += "   ----------------------------\n";
    text += "   Per-gate stats (gate: pass / block = pass_rate):\n";
    for(int gate = 0; gate < GATE_COUNT; gate++)
    {
        long calls = GA_Pass[gate] + GA_Block[gate];
        if(calls == 0) continue;
        text += StringFormat("   %-22s %6I64d / %6I64d = %6.2f%% pass\n", GateAudit_Name(gate), GA_Pass[gate],
                             GA_Block[gate], GateAudit_Share(GA_Pass[gate], calls));
    }
    text += "   ----------------------------\n";
    text += "   Dominant blockers (top 3 by block count):\n";
    text += GateAudit_TopBlockers();
    return text + "   ============================\n";
}

void GateAudit_PrintSummary()
{
    if(!GateAudit_Enable || GA_Cycles == 0) return;
    string lines[];
    int count = StringSplit(GateAudit_BuildReport(false), '\n', lines);
    for(int i = 0; i < count; i++)
        if(lines[i] != "") Print(lines[i]);
}

void GateAudit_WriteCSV()
{
    if(!GateAudit_Enable || !GateAudit_CSV || GA_Cycles == 0) return;
    string header = "timestamp,cycles,fully_cleared,joint_pct";
    for(int gate = 0; gate < GATE_COUNT; gate++)
        header += "," + GateAudit_Name(gate) + "_pass," + GateAudit_Name(gate) + "_block";
    int file = OpenTelemetryFile("GateAudit_", header, GA_CSVHeaderWritten);
    if(file == INVALID_HANDLE) return;
    FileWrite(file, GateAudit_BuildReport(true));
    FileClose(file);
}

void GateAudit_MaybeReport()
{
    if(!GateAudit_Enable || GA_Cycles == 0 || !AreFilesWanted()) return;
    if(GA_CyclesSinceRpt < GateAudit_PrintEvery && TimeCurrent() < GA_LastReport + GateAudit_IntervalSec) return;
    GateAudit_PrintSummary();
    GateAudit_WriteCSV();
    GA_CyclesSinceRpt = 0;
    GA_LastReport = TimeCurrent();
}

void GateAudit_FinalReport()
{
    if(!GateAudit_Enable || GA_Cycles == 0) return;
    Print("==== GATE AUDIT FINAL SUMMARY (OnDeinit) ====");
    GateAudit_PrintSummary();
    GateAudit_WriteCSV();
    Print("   CSV: MQL5/Files/GateAudit_", _Symbol, ".csv");
    Print("   ============================================");
}
