if(!Brain_CanOpenNew(direction))
{
    if(Brain_LogJournal) PrintFormat("BRAIN v4.0: Entry blocked for %s by pre-entry gates", direction);
    return;
}
