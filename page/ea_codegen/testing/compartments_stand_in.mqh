#define VI_DAZOROZOVEZA_API_N 1
#define VI_DAZOROZOVEZA_API_IS_1
enum IE_TIMEFRAME { IE_TF_M5, IE_TF_M15, IE_TF_M30, IE_TF_H1, IE_TF_H4 };
enum IE_FAMILY { IE_VOTE_MACD, IE_VOTE_STOCH, IE_VOTE_TREND, IE_VOTE_DI, IE_VOTE_OBV };
enum IE_FIELD { IE_SF_CLOSE, IE_SF_ATR, IE_SF_OBV_PREV = 16 };
enum IE_PATTERN { PATTERN_BIT_HAMMER, PATTERN_BIT_EVENING_STAR };

// Answers with its arguments, so that a trial sees what was asked
bool ieIsFresh = false;
void IE_Init(bool flag) { Print("init"); }
void IE_Refresh() { ieIsFresh = true; }
int IE_Phase(int tf, int slot) { return ieIsFresh ? 10 * tf + slot : -1; }
int IE_Direction(int tf, int slot) { return slot - 2; }
double IE_Confidence(int tf, int side) { return 100 * tf + side; }
bool IE_ConfluenceOK(int tf, int side) { return side > 0; }
bool IE_HiVeto(int tf, int side) { return side < 0; }
double IE_SlotNet(int tf, int side, int slot) { return 10 * side + slot; }
double IE_Vote(int tf, int side, int slot, int family) { return 100 * side + 10 * slot + family; }
bool IE_VoteActive(int tf, int side, int slot, int family) { return family == IE_VOTE_OBV; }
double IE_VolPenalty(int tf, int slot) { return slot == 4 ? 0.3 : 0; }
double IE_SnapField(int tf, int slot, int field) { return field; }
bool IE_SnapValid(int tf, int slot) { return slot == 0; }
int IE_SRSupportCount(int tf) { return 3; }
int IE_SRResistanceCount(int tf) { return 5; }
double IE_SRNearestSupport(int tf, double price) { return price - 1.5; }
double IE_SRNearestResistance(int tf, double price) { return price + 2.5; }
bool IE_Pattern(int tf, int bit) { return bit == PATTERN_BIT_EVENING_STAR; }
double IE_ATR(int tf) { return 0.25; }
