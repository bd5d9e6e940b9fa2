"""Bars, tick data and packed price files for the tests."""

import struct
from array import array

from py_engine.dudoru3 import BAR_COLUMNS, INTERVALS, build_lazy_block
from py_engine.series import TickBar

MONDAY = 1_736_121_600  # 6 January 2025


def minutes(count, first=MONDAY, step=60):
    """Bars whose every figure tells which bar it is."""
    return [(first + i * step, 100 + i, 101 + i, 99 + i, 100.5 + i, i, i % 7) for i in range(count)]


def tick_data(count, intervals=True):
    """Paths of 8 points, of which every third bar has none."""
    rows = [tuple(k * (i % 300) for k in range(7)) for i in range(count)]
    return TickBar(
        [65535 if i % 3 == 0 else i % 60 for i in range(count)],
        [i % 60 for i in range(count)],
        [i % 9 for i in range(count)],
        [-32768] * count,
        [9] * count,
        [tuple(10_000 + 100 * i + k * (-1) ** k for k in range(8)) for i in range(count)],
        100,
        *([rows, rows[::-1], rows, rows[::-1]] if intervals else []),
    )


def packed_file(bars, *, version=1, tb=None, t0=1_700_000_000, price_scale=100, vol_scale=1, header=()):
    """Bars are (time, open, high, low, close, volume) or have a spread as well."""
    with_spread = len(bars[0]) > 6 if bars else False
    flags = with_spread | {1: 0, 2: 2, 3: 8}[version]
    if version == 2 and tb.has_iv:
        flags |= 4
    columns = [list(column) for column in zip(*bars)] or [[] for _ in range(6)]
    kinds = ['i', *['i' if price_scale else 'd'] * 4, 'i' if vol_scale else 'd', 'h']
    stored = [[t - t0 for t in columns[0]]]
    stored += [[round(x * price_scale) if price_scale else x for x in column] for column in columns[1:5]]
    stored += [[round(x * vol_scale) if vol_scale else x for x in columns[5]], *columns[6:]]
    fields = {'magic': b'QVPK', 'version': version, 'flags': flags, 'n': len(bars), 't0': t0}
    fields |= {'price_scale': price_scale, 'vol_scale': vol_scale, 'symbol': b'EURUSD', 'tf': b'M1'}
    parts = [struct.pack('<4sHHqqii16s8s8x', *(fields | dict(header)).values())]
    parts += [array(kind, column) for kind, column in zip(kinds, stored)]
    if version == 2:
        parts += [array(kind, getattr(tb, name)) for name, kind in BAR_COLUMNS.items()]
        parts.append(array('i', [point for row in tb.path for point in row]))
        parts += [array('H', [x for row in getattr(tb, name) for x in row]) for name in INTERVALS if tb.has_iv]
    if version == 3:
        parts.append(build_lazy_block(tb))
    return b''.join(parts)
