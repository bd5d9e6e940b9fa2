"""The indicators that condition rows know, with the buffers behind each component."""

from ...indicators import macd, rsi

IND_PARAM_DEFAULTS = {'macd': {'fast': 12, 'slow': 26, 'signal': 9}, 'rsi': {'period': 14}}

COMP2BUF = {'Main': 'main', 'Signal': 'signal', 'Histogram': 'hist', 'Value': 'value'}


def _macd(series, fast, slow, signal):
    main, line = macd(series.c, int(fast), int(slow), int(signal))
    return {'main': main, 'signal': line, 'hist': [m - s for m, s in zip(main, line)]}


INDICATORS = {
    'MACD': ('macd', _macd),
    'RSI': ('rsi', lambda series, period: {'value': rsi(series.c, int(period))}),
}


def buffers(indicator, series, ind_params):
    """Name of each buffer to its values, one for each bar. The default buffer comes first."""
    family, compute = INDICATORS[indicator]
    return compute(series, **ind_params[family])


def buffer_of(columns, component):
    return columns.get(COMP2BUF.get(component)) or next(iter(columns.values()))
