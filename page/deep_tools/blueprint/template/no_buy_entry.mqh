// All rules of BUY are off, so no BUY opens
void CheckBuyEntry()
{
}
