"""The standard indicators with the settings of the Lab's snapshot."""

from functools import partial

from .averages import ema, lwma, sma
from .standard import (
    adx,
    alligator,
    atr,
    awesome_oscillator,
    bollinger,
    cci,
    dema,
    demarker,
    envelopes,
    ichimoku,
    kama,
    macd,
    momentum,
    obv,
    parabolic_sar,
    rsi,
    rvi,
    stddev,
    stochastic,
    tema,
    wpr,
)

_LINES = ('tenkan', 'kijun', 'senkou_a', 'senkou_b', 'chikou')

# Name, buffers, how many bars it wants before it counts as warmed up, function, and the prices that this takes.
_TABLE = (
    ('MACD', ('main', 'signal'), 40, macd, 'c'),
    ('STOCH', ('main', 'signal'), 12, stochastic, 'hlc'),
    ('RSI', ('main',), 18, rsi, 'c'),
    ('ADX', ('main', 'plus_di', 'minus_di'), 30, adx, 'hlc'),
    ('CCI', ('main',), 18, cci, 'hlc'),
    ('SMA', ('main',), 18, partial(sma, period=14), 'c'),
    ('EMA', ('main',), 18, partial(ema, period=14), 'c'),
    ('WMA', ('main',), 18, partial(lwma, period=14), 'c'),
    ('DEMA', ('main',), 40, dema, 'c'),
    ('TEMA', ('main',), 60, tema, 'c'),
    ('KAMA', ('main',), 40, kama, 'c'),
    ('SAR', ('main',), 10, parabolic_sar, 'hl'),
    ('ALLIGATOR', ('jaw', 'teeth', 'lips'), 25, alligator, 'hl'),
    ('ICHIMOKU', _LINES, 80, ichimoku, 'hlc'),
    ('WPR', ('main',), 18, wpr, 'hlc'),
    ('MOMENTUM', ('main',), 18, momentum, 'c'),
    ('AO', ('main',), 40, awesome_oscillator, 'hl'),
    ('RVI', ('main', 'signal'), 14, rvi, 'ohlc'),
    ('DEMARKER', ('main',), 18, demarker, 'hl'),
    ('BOLL', ('base', 'upper', 'lower'), 22, bollinger, 'c'),
    ('ATR', ('main',), 16, atr, 'hlc'),
    ('ENVELOPES', ('upper', 'lower'), 22, envelopes, 'c'),
    ('OBV', ('main',), 10, obv, 'cv'),
    ('STDDEV', ('main',), 22, stddev, 'c'),
)

IND_REGISTRY = tuple((number, *row[:3]) for number, row in enumerate(_TABLE))


def compute_all(open, high, low, close, volume):
    """Name of the indicator to name of the buffer to values."""
    prices = {'o': open, 'h': high, 'l': low, 'c': close, 'v': volume}
    values = {}
    for name, buffers, _, indicator, wanted in _TABLE:
        found = indicator(*(prices[key] for key in wanted))
        values[name] = dict(zip(buffers, found if len(buffers) > 1 else [found]))
    return values
