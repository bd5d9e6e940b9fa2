// The Expert Advisor may go on with what it has selected of the history
datetime selectedFrom = (datetime)HistoryDealGetInteger(HistoryDealGetTicket(0), DEAL_TIME);
datetime selectedTo = (datetime)HistoryDealGetInteger(HistoryDealGetTicket(HistoryDealsTotal() - 1), DEAL_TIME) + 1;
