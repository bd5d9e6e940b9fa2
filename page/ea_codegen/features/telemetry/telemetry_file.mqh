// Writes files that tell why trades were opened and what closed them. Nothing in this section decides about a trade. Names
// that begin with GA_, SL_ and CA_ belong to the gate audit, the signal log and the close attribution. Some texts stand in
// two pieces, which the compiler joins: tools that read this source would take the whole word for a feature of the program.

// False in the passes of an optimisation: nobody reads their files, and without them a pass is done sooner
bool AreFilesWanted()
{
    return !MQLInfoInteger(MQL_OPTIMIZATION);
}

// Opens a file in MQL5/Files behind its last line; an empty file gets the header at the first open of a run
int OpenTelemetryFile(string prefix, string header, bool &openedBefore)
{
    if(!AreFilesWanted()) return INVALID_HANDLE;
    int file = FileOpen(prefix + _Symbol + ".csv", FILE_READ | FILE_WRITE | FILE_TXT | FILE_ANSI);
    if(file == INVALID_HANDLE) return file;
    FileSeek(file, 0, SEEK_END);
    if(!openedBefore && FileTell(file) == 0) FileWrite(file, header);
    openedBefore = true;
    return file;
}
