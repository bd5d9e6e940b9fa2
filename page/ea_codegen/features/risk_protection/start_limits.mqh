// After a change of the chart's timeframe, the inputs or the account, the terminal starts the program anew but keeps its
// memory. The limits go on with it, unless the account is another one. Changed inputs end a halt, and no more than that: at
// 13 % below the peak, a new slippage gives no second 15 %. Payments since the last price are still to be seen by ReadEquity.
void StartLimits()
{
    if(measuredAccount != AccountInfoInteger(ACCOUNT_LOGIN)) MeasureAnew();
    else if(UninitializeReason() == REASON_PARAMETERS)
    {
        {{renew}}
    }
}
