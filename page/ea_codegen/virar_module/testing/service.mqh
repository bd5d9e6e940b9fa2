// The service, the network and other programs in a trial
input string SilentFrom = ""; // when requests get no answer: "05:10-05:20"
input string FailsFrom = "";  // the service answers with status 500
input string BusyFrom = "";   // another program holds the state file
input string LostFrom = "";   // the state file is deleted before each change
input string OtherSaves = ""; // another Expert Advisor adds this line to it before our next change

int AskService(const string method, const string url, const string headers, int timeout, const char &data[],
               char &answer[], string &answerHeaders)
{
    int status = WebRequest(method, url, headers, timeout, data, answer, answerHeaders);
    // Terminals have two ways to say that no answer came
    if(IsWithin(SilentFrom)) return StringFind(url, "outcome") < 0 ? -1 : 1003;
    return IsWithin(FailsFrom) ? 500 : status;
}

int OpenState(string name, int flags)
{
    Print("State file opened");
    static bool isSaved = false;
    if(OtherSaves != "" && !isSaved && FileIsExist(name))
    {
        isSaved = true;
        int file = FileOpen(name, flags);
        FileSeek(file, 0, SEEK_END);
        uchar bytes[];
        int length = StringToCharArray(OtherSaves + "\n", bytes) - 1;
        FileWriteArray(file, bytes, 0, length);
        FileClose(file);
    }
    if(IsWithin(LostFrom)) FileDelete(name);
    return IsWithin(BusyFrom) ? INVALID_HANDLE : FileOpen(name, flags);
}

void PrintView()
{
    PrintFormat("VIEW %s %.0f%% %.2f %.2f %.2f %s %.0f fit %.0f", g_Brain.market_bias, g_Brain.confidence,
                g_Brain.lot_multiplier, g_Brain.sl_multiplier, g_Brain.tp_multiplier, g_Brain.regime,
                g_Brain.session_quality, g_Brain.strategy_fit_score);
    PrintFormat("SAYS %d [%s] [%s]", (int)g_Brain.block_entries, g_Brain.block_reason, g_Brain.prediction_id);
    PrintFormat("SCORES %.0f %.0f %.0f %.0f %.0f %.0f %.0f", g_Brain.score_regime, g_Brain.score_macro, g_Brain.score_event,
                g_Brain.score_cot, g_Brain.score_sentiment, g_Brain.score_session, g_Brain.score_divergence);
}
