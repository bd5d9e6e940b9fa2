"""Bars from a text that the terminal, a script or an older terminal exported. Accepted lines, with tabs or commas:

2025.01.02  01:00:00  2624.81  2625.63  2621.57  2623.66  1795  0  15    date, time, prices, volume, volume, spread
2025.01.02 01:00      2624.81  2625.63  2621.57  2623.66  1795  0  15    date and time in one field
2025.01.02            2624.81  2625.63  2621.57  2623.66  1795  0  15    a day

Dates may also have dashes or slashes; the lines may end after any field from the close on.
"""

import re
from datetime import date
from functools import lru_cache
from itertools import repeat
from math import isfinite, nan
from operator import add, lt

_DATE = re.compile(r'(\d{4})[./-](\d\d?)[./-](\d\d?)', re.ASCII)
_CLOCK = re.compile(r'(\d\d?):(\d\d?)(?::(\d\d?))?', re.ASCII)
_PRICES = ['open', 'high', 'low', 'close']
_EPOCH = date(1970, 1, 1).toordinal()


def read_bars(text):
    """Times, opens, highs, lows, closes, volumes and spreads, in the order of time."""
    text = text.lstrip('\ufeff')
    _check_titles(text[:200].strip().partition('\n')[0])
    lines = [line for line in map(str.strip, text.splitlines()) if line[:1].isdigit()]
    if not text.endswith(('\r', '\n')) and _ends_in_close(lines):
        lines.pop()
    columns = _read(lines)
    time = columns[0]
    if not time:
        raise ValueError('No parsable OHLCV rows found in CSV')
    if time == sorted(time):
        return columns
    order = sorted(range(len(time)), key=time.__getitem__)
    return [[column[i] for i in order] for column in columns]


def _check_titles(line):
    """Prices are read by their place: titles in another order would swap them unseen."""
    titles = [title for title in re.findall('[a-z]+', line.lower()) if title in _PRICES]
    if len(titles) == 4 and titles != _PRICES:
        raise ValueError(f'The prices of this file stand in the order {", ".join(titles)}; needed is {", ".join(_PRICES)}.')


def _layout(line):
    """The separator, where the prices begin, and the number of fields."""
    separator = '\t' if '\t' in line else ','
    first, second, *others = [*line.split(separator), '']
    return separator, 2 if ':' in second and ':' not in first else 1, len(others) + 1


def _ends_in_close(lines):
    """Whether a text without a last line end was cut off inside its last price, which then looks like another one."""
    if len(lines) < 2:
        return False
    (*layout, fields), (*last_layout, last_fields) = map(_layout, lines[-2:])
    return layout == last_layout and fields > last_fields == layout[1] + 4


def _read(lines):
    """Lines of one layout are read together. Where that fails each half tries it again, down to the lines to skip."""
    try:
        return _read_alike(lines)
    except ValueError:
        if len(lines) < 2:
            return [[]] * 7
        half = len(lines) // 2
        return list(map(add, _read(lines[:half]), _read(lines[half:])))


def _read_alike(lines):
    if not lines:
        raise ValueError('no lines')
    separator, open_at, width = _layout(lines[0])
    if width < open_at + 4 or set(map(str.count, lines, repeat(separator))) != {width - 1}:
        raise ValueError('lines of several layouts')
    fields = separator.join(lines).split(separator)
    times = fields[::width]
    if open_at == 2:
        time = map(add, map(_day, times), map(_clock, fields[1::width]))
    elif ':' in times[0]:
        time = (_day(day) + _clock(clock) for day, _, clock in map(str.partition, times, repeat(' ')))
    else:
        time = map(_day, times)

    def numbers(field, missing):
        return list(map(float, fields[field::width])) if field < width else [missing] * len(lines)

    prices = [numbers(open_at + i, nan) for i in range(4)]
    volume = numbers(open_at + 4, 0.0)
    if not all(isfinite(sum(column)) for column in (*prices, volume)):
        raise ValueError('a price or a volume is not finite')
    _, highs, lows, _ = prices
    if min(map(min, prices)) <= 0 or any(map(lt, highs, lows)):
        raise ValueError('nothing is traded at such prices')
    spread = [x if isfinite(x) else nan for x in numbers(open_at + 6, nan)]
    return [list(time), *prices, volume, spread]


@lru_cache(4096)
def _day(text):
    """The seconds from 1970 to the beginning of that day."""
    found = _DATE.fullmatch(text.strip())
    if not found:
        raise ValueError(text)
    return (date(*map(int, found.groups())).toordinal() - _EPOCH) * 86400


@lru_cache(4096)
def _clock(text):
    found = _CLOCK.fullmatch(text.strip())
    if not found:
        raise ValueError(text)
    hours, minutes, seconds = (int(part or 0) for part in found.groups())
    if hours > 23 or minutes > 59 or seconds > 59:
        raise ValueError(text)
    return hours * 3600 + minutes * 60 + seconds
