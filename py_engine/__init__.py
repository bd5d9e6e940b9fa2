"""The Strategy Lab's backtest engine. It runs inside the page, so it needs nothing but Python's standard library."""

__version__ = '0.5.0'
