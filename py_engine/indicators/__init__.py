"""Every indicator of the Lab. Columns have a value for each bar, the oldest first; nan stands for a missing one."""

from .averages import ema, lwma, sma, smma
from .registry import IND_REGISTRY, compute_all
from .standard import (
    _price,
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
from .windows import _rolling_max, _rolling_min, _rolling_sum, _shift_fwd
