// Trades that the broker has yet to close
struct RefusedClose
{
    ulong  ticket;
    double volume;  // others can add to the position of a netting account
    uint   retcode; // why; once an answer was lost, this stays
};
RefusedClose refusedCloses[];
datetime closesSentAt = 0;
