// Trailing Stop Management (Optimised) — DISABLED
void ManageTrailingStops()
{
    static bool isTold = false;
    if(isTold) return;
    isTold = true;
    Print("[OPT] trailing stop not applied: this build declares no magic-number input, so positions cannot be identified safely.");
}
