// All rules of BUY are off: none opens
void CheckBuyEntry()
{
}
