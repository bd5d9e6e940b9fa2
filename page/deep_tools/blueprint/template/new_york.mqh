// The first hour of New York is wild, and on Thursdays the first four
int sinceOpen = (now.hour * 60 + now.min - NYSessionHour * 60 - NYSessionMinute) * 60 + now.sec;
if(sinceOpen >= 0 && sinceOpen < (now.day_of_week == 4 ? 14400 : 3600)) return false;
