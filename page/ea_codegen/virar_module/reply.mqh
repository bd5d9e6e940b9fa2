void Brain4_ParsePayload(string json)
{
    string payload = Brain4_ExtractObj(json, "payload");
    if(payload == "" || !Brain4_ExtractFlag(json, "success")) return;

    g_Brain.market_bias = Brain4_ExtractStr(payload, "market_bias");
    g_Brain.confidence = Brain4_ExtractDbl(payload, "confidence");
    g_Brain.strategy_fit_score = Brain4_ExtractDbl(payload, "strategy_fit_score");
    g_Brain.lot_multiplier = Brain4_ExtractFactor(payload, "lot_multiplier", 0.1, 2.0);
    g_Brain.sl_multiplier = Brain4_ExtractFactor(payload, "sl_multiplier", 0.5, 2.5);
    g_Brain.tp_multiplier = Brain4_ExtractFactor(payload, "tp_multiplier", 0.5, 2.0);
    g_Brain.block_entries = Brain4_ExtractFlag(payload, "block_entries");
    g_Brain.block_reason = Brain4_ExtractStr(payload, "block_reason");
    g_Brain.drawdown_recovery = Brain4_ExtractFlag(payload, "drawdown_recovery_mode");
    g_Brain.event_warning = Brain4_ExtractFlag(payload, "event_warning");
    g_Brain.divergence_warning = Brain4_ExtractFlag(payload, "divergence_warning");
    g_Brain.regime = Brain4_ExtractStr(payload, "regime");
    g_Brain.session_quality = Brain4_ExtractDbl(payload, "session_quality");
    g_Brain.prediction_id = Brain4_ExtractStr(payload, "prediction_id");

    string scores = Brain4_ExtractObj(payload, "scores");
    Brain4_TakeScore(scores, "regime", g_Brain.score_regime);
    Brain4_TakeScore(scores, "macro", g_Brain.score_macro);
    Brain4_TakeScore(scores, "event", g_Brain.score_event);
    Brain4_TakeScore(scores, "cot", g_Brain.score_cot);
    Brain4_TakeScore(scores, "sentiment", g_Brain.score_sentiment);
    Brain4_TakeScore(scores, "session", g_Brain.score_session);
    Brain4_TakeScore(scores, "divergence", g_Brain.score_divergence);

    g_Brain.valid = true;
    if(Brain_LogJournal)
        PrintFormat("BRAIN v4.0: Synced - %s %.0f%% Lot:%.2f SL:%.2f TP:%.2f%s", g_Brain.market_bias, g_Brain.confidence,
                    g_Brain.lot_multiplier, g_Brain.sl_multiplier, g_Brain.tp_multiplier,
                    g_Brain.prediction_id != "" ? " [pred]" : "");
}

void Brain4_TakeScore(string scores, string key, double &score)
{
    double value = Brain4_ExtractDbl(scores, key);
    if(value > 0) score = value;
}

int Brain4_SkipBlanks(string json, int at)
{
    while(at < StringLen(json) && StringGetCharacter(json, at) <= ' ') at++;
    return at;
}

// Where the text that opens at `at` has its closing quote
int Brain4_TextEnd(string json, int at)
{
    int end = at + 1;
    while(end < StringLen(json) && StringGetCharacter(json, end) != '\"')
        end += StringGetCharacter(json, end) == '\\' ? 2 : 1;
    return end;
}

// Where a key of the object itself begins, not one of the objects and texts inside it; -1 without that key
int Brain4_KeyAt(string json, string key)
{
    int depth = 0;
    for(int at = 0; at < StringLen(json); at++)
    {
        ushort letter = StringGetCharacter(json, at);
        if(letter == '{' || letter == '[') depth++;
        if(letter == '}' || letter == ']') depth--;
        if(letter != '\"') continue;
        int begin = at + 1;
        at = Brain4_TextEnd(json, at);
        if(depth != 1 || at - begin != StringLen(key) || StringSubstr(json, begin, at - begin) != key) continue;
        if(StringGetCharacter(json, Brain4_SkipBlanks(json, at + 1)) == ':') return begin;
    }
    return -1;
}

int Brain4_ValueAt(string json, string key)
{
    int at = Brain4_KeyAt(json, key);
    return at < 0 ? -1 : Brain4_SkipBlanks(json, StringFind(json, ":", at + StringLen(key)) + 1);
}

// The text of an object; empty when there is none, or when it does not close
string Brain4_ExtractObj(string json, string key)
{
    int from = Brain4_ValueAt(json, key);
    if(from < 0 || StringGetCharacter(json, from) != '{') return "";
    int depth = 0;
    for(int at = from; at < StringLen(json); at++)
    {
        ushort letter = StringGetCharacter(json, at);
        if(letter == '\"') at = Brain4_TextEnd(json, at);
        if(letter == '{') depth++;
        if(letter == '}' && --depth == 0) return StringSubstr(json, from, at + 1 - from);
    }
    return "";
}

// Reads a text, without its line breaks; empty for null
string Brain4_ExtractStr(string json, string key)
{
    int from = Brain4_ValueAt(json, key);
    if(from < 0 || StringGetCharacter(json, from) != '\"') return "";
    int end = Brain4_TextEnd(json, from);
    string text = "";
    for(int at = from + 1; at < end; at++)
    {
        ushort letter = StringGetCharacter(json, at);
        if(letter == '\\')
        {
            letter = StringGetCharacter(json, ++at);
            if(letter == 'u')
            {
                letter = Brain4_HexCode(StringSubstr(json, at + 1, 4));
                at += 4;
            }
            // An escaped line end or tab becomes a blank
            else if(letter != '\"' && letter != '\\' && letter != '/') letter = ' ';
        }
        text += ShortToString(letter < ' ' ? ' ' : letter);
    }
    return text;
}

ushort Brain4_HexCode(string digits)
{
    int code = 0;
    StringToLower(digits);
    for(int i = 0; i < StringLen(digits); i++)
        code = code * 16 + MathMax(StringFind("0123456789abcdef", StringSubstr(digits, i, 1)), 0);
    return (ushort)code;
}

// Reads a number; 0 when the value is none
double Brain4_ExtractDbl(string json, string key)
{
    int from = Brain4_ValueAt(json, key);
    if(from < 0) return 0;
    if(StringGetCharacter(json, from) == '\"') from++;
    int end = from;
    while(end < StringLen(json) &&
          StringFind(end > from ? "0123456789.-eE+" : "0123456789.-", StringSubstr(json, end, 1)) >= 0) end++;
    return end > from ? StringToDouble(StringSubstr(json, from, end - from)) : 0;
}

// A missing factor changes nothing
double Brain4_ExtractFactor(string json, string key, double least, double most)
{
    double factor = Brain4_ExtractDbl(json, key);
    return factor == 0 ? 1.0 : MathMin(MathMax(factor, least), most);
}

// True when a flag is true. As the service writes it, the value begins within 30 characters from the beginning of the key.
bool Brain4_ExtractFlag(string json, string key)
{
    int value = Brain4_ValueAt(json, key);
    return value >= 0 && StringSubstr(json, value, 4) == "true" && value - Brain4_KeyAt(json, key) < 30;
}
