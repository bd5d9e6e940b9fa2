"""Writes packed price files for the tests."""

import struct
from array import array

from py_engine.dudoru3 import BAR_COLUMNS, INTERVALS, build_lazy_block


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
