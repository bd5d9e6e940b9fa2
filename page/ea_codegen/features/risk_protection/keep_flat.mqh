// After a limit has tripped: closes what is still open, and raises the alert as soon as it is true
void KeepFlat(string reason, string message, bool &isAnnounced)
{
    if((SelectOwnPosition() || !isAnnounced) && !CloseAllPositions(reason)) return;
    if(!isAnnounced) Alert(message);
    isAnnounced = true;
}
