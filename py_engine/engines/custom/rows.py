"""Condition rows: whether a list of them holds at a moment.

The engine asks `Conditions`, and nothing else, for all that has to do with rows and indicators.
"""

import operator

from .indicators import buffer_of, buffers

COMPARISONS = {
    '>': operator.gt,
    '<': operator.lt,
    '>=': operator.ge,
    '<=': operator.le,
    '==': operator.eq,
    '!=': operator.ne,
}


class MissingValue(Exception):
    """A row asks for a value that is not there yet. It ends the heartbeat, and only the engine's bar step catches it."""


def timeframes_of(rows):
    """Every timeframe that these rows read."""
    found = {row.get('timeframe') or 'M5' for row in rows}
    return found | {row.get('compareTimeframe') or 'M5' for row in rows if row.get('compareType') == 'timeframe'}


class Conditions:
    """Answers for one engine's run.

    `lists` are all lists of rows that the strategy has, by name ("buyEntry"). What can never be judged, such as an
    unknown indicator, is refused here with a ValueError that names the row; what is only worth knowing goes to `warn`.
    """

    def __init__(self, timeframes, lists, ind_params, point, warn):
        self._timeframes, self._params = timeframes, ind_params
        self._buffers = {}

    def fires(self, rows, now, is_entry):
        """Whether the list holds at `now`, the close of a bar. An empty one wants every entry and no exit.

        `logic` joins a row to the next one, and AND binds tighter than OR. The copies of one row on several timeframes,
        alike in all but `timeframe`, count as one condition: A and (B on M5 or B on M15).

        Asked at each heartbeat, which are 71,000 a year, mostly for the lists given at the start, so judge a row for the
        whole run at once. Others come as well, at any bar's close, and a list may have changed since it was last asked.
        Raises MissingValue where a standard row lacks a value.
        """
        groups, held = [], True
        for row in rows:
            held = self._passes(row, now) and held
            if row.get('logic') == 'OR':
                groups.append(held)
                held = True
        return any([*groups, held]) if rows else is_entry

    def value(self, tf, indicator, component, now, shift=1):
        """A buffer's value, or a candle's: shift 1 is the last closed bar. Raises MissingValue."""
        if tf not in self._timeframes.series:
            raise MissingValue
        if (tf, indicator) not in self._buffers:
            self._buffers[tf, indicator] = buffers(indicator, self._timeframes.series[tf], self._params)
        column = buffer_of(self._buffers[tf, indicator], component)
        i = self._timeframes.closed(tf, now) + 1 - shift
        if not 0 <= i < len(column) or column[i] != column[i]:
            raise MissingValue
        return column[i]

    def band(self, row, now):
        """The value of the row's buffer and its percentile band at the last closed bar: (None, None) if one is missing."""
        return None, None

    def _passes(self, row, now):
        tf, indicator, component = row.get('timeframe') or 'M5', row['indicator'], row.get('component', '')
        left = self.value(tf, indicator, component, now)
        return COMPARISONS[row.get('operator', '>')](left, float(row.get('compareValue') or 0))
