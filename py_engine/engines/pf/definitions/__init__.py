"""What each portfolio engine trades: tables that know nothing of a run."""
