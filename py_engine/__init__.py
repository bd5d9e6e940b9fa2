"""The Strategy Lab's backtest engine. It runs inside the page, so it needs nothing but Python's standard library."""
