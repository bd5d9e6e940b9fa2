"""Every indicator of the Lab. Columns have a value for each bar, the oldest first; nan stands for a missing one."""

from .averages import ema, lwma, sma, smma
from .days import day_levels, pivots_daily, vwap_daily
from .oscillators import (
    aroon,
    cmo,
    connors_rsi,
    efficiency_ratio,
    fisher,
    kst,
    qqe_rsi_ma,
    schaff_tc,
    stoch_rsi,
    ultimate_osc,
)
from .ranks import percent_rank, rank_with_newest, rolling_pctile
from .registry import IND_REGISTRY, compute_all
from .standard import (
    _price,
    adx,
    alligator,
    atr,
    atr_w2,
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
from .statistics import choppiness, fractal_dimension, range_state, return_stats, tick_volume_stats, zscore
from .streaks import bar_stats, close_streak, event_ages
from .swings import swing_levels, swing_structure
from .trend import (
    chandelier,
    dpo,
    elder_ray,
    heiken_ashi,
    hma,
    keltner,
    linreg,
    mass_index,
    supertrend,
    trix,
    ttm_squeeze,
    vortex,
)
from .windows import _rolling_max, _rolling_min, _rolling_sum, _shift_fwd
