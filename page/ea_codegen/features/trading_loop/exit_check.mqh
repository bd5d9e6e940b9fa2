{{rows}}
bool exitSignal = {{expression}};
{{adjust}}
if(exitSignal)
{
    Print("{{SIDE}} EXIT SIGNAL");
    CloseWholeTrade(judged);
}
