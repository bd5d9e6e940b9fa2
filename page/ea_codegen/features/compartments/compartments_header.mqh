// The build service copies the library into the compile folder when it sees this number
#define IE_REQUIRE_API_N {{version}}
#include "VI_Dazorozoveza.mqh"
