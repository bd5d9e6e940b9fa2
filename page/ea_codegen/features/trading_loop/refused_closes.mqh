// Trades that the broker has yet to close
struct RefusedClose
{
    ulong  ticket;
    double volume;  // at our first attempt: on a netting account others can add to the position
    uint   retcode; // why the close failed; once an answer was lost, this stays
};
RefusedClose refusedCloses[];
datetime closesSentAt = 0;
