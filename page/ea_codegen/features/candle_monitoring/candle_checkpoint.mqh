// Judges our oldest trade once, when {{percent}}% of the {{timeframe}} bar has run
void MonitorAt{{percent}}()
{
    double position = CandlePositionPercent({{period}}) - lateness;
    if(checked{{percent}} || position < {{percent}} - 2 || position > {{percent}} + 2) return;
    checked{{percent}} = true;
    Print("{{percent}}% CHECKPOINT - Running checks...");
    {{checks}}
    if(EnableProgressiveTrailing) ModifyTrailingStop(TrailingAt{{percent}}Pct);
}
