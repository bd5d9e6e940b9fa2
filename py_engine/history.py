"""The bars before the first one of a run: from them its indicators know the market, as in the Strategy Tester."""

from bisect import bisect_left
from math import fsum

from .dudoru import numbers

BARS = 2000  # of each timeframe that a run reads: after so many even slow averages have forgotten how they began


class History:
    """Of a price file with more than the run's days. `columns` are opens, highs, lows, closes and volumes as stored.

    Only what a timeframe needs is read: a week out of ten years must not wait for the years.
    """

    def __init__(self, time, columns, end, t0=0):
        self._time, self._columns, self._end, self._t0 = time, columns, end, t0

    def last_bars(self, seconds):
        """The last ones of this length: their times, opens, highs, lows, closes and volumes."""
        times, spans, end = [], [], self._end
        while end and len(spans) < BARS:
            opened = (self._t0 + self._time[end - 1]) // seconds * seconds
            start = min(bisect_left(self._time, opened - self._t0, 0, end), end - 1)
            times.append(opened)
            spans.append(slice(start, end))
            end = start
        spans.reverse()
        merged = ([merge(column[span]) for span in spans] for merge, (column, _) in zip(MERGES, self._columns))
        return times[::-1], *(numbers(values, scale) for values, (_, scale) in zip(merged, self._columns))


MERGES = (lambda opens: opens[0]), max, min, (lambda closes: closes[-1]), fsum
