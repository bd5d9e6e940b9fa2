int m5_macdHandle = INVALID_HANDLE;
int m15_macdHandle = INVALID_HANDLE;
int h1_macdHandle = INVALID_HANDLE;
int m5_stochHandle = INVALID_HANDLE;
int h1_stochHandle = INVALID_HANDLE;
int adxHandle = INVALID_HANDLE;
int atrHandle = INVALID_HANDLE;
int atrSMAHandle = INVALID_HANDLE;

bool tradingDisabled = false; // halted for good
bool dailyHalted = false; // halted for the day
datetime lastBarTime = 0;
datetime lastBuyOpenTime = 0;
datetime lastSellOpenTime = 0;
datetime lastHaltDate = 0;

double equityBase = 0; // the equity floor is a share of this
bool isFloorKnown = false; // equityBase was read from the account's history
double dayFunds = 0; // the account's money at the beginning of the day
string fundsDay = ""; // the day of dayFunds
