// True on Fridays from the closing time to midnight, which keeps new trades out. Also closes what is open.
bool IsFridayClosed()
{
    MqlDateTime now;
    TimeToStruct(TimeCurrent(), now);
    if(now.day_of_week != 5 || now.hour * 60 + now.min < {{hour}} * 60 + {{minute}}) return false;
    if(SelectOwnPosition()) CloseAllPositions("Friday Close");
    return true;
}
