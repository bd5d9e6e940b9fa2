"""Two tests that need no expected figures, for every engine that brings its own rules.

Nothing can be earned on a random walk. An engine that earns there all the same reads ahead, or gets fills that no market
gives. And whatever an engine has traded, it must trade as well when the price file ends right there.

    python3 tools/py_engine_tests/fair_play.py [part of a name] [walks]
"""

import sys
from array import array
from bisect import bisect_left
from collections import namedtuple
from functools import lru_cache
from itertools import accumulate
from math import sqrt
from multiprocessing import Pool
from pathlib import Path
from random import Random
from statistics import mean, stdev

if __name__ == '__main__':
    sys.path.insert(0, str(Path(__file__).parent.parent.parent))

from py_engine.backtest import BacktestConfig, run
from py_engine.engines import ENGINE_VERSIONS, portfolio_runner
from py_engine.engines.pf.definitions.v6 import SWINGS
from py_engine.engines.pf.definitions.v7 import BOOKS
from py_engine.series import Series
from py_engine.tickpath import TickPath

MONDAY = 1_736_121_600  # 6 January 2025
POINT = 0.01
SPREAD = 20
WALKS = 16
WALKERS = 2  # processes
A_THIRD = 1 / 3


class Contender:
    """An engine with its gates opened, so that it trades some hundred times a walk, and without what halts it.

    `step` is the way of a tick in points. `opens_late`: its trades bear the time of the bar before the one they open on.
    """

    def __init__(self, engine, step, days=40, opens_late=False, **params):
        self.engine, self.step, self.days, self.params, self.opens_late = engine, step, days, params, opens_late


SOME_FORM = {
    'buyEntryConditions': [{'indicator': 'RSI', 'component': 'Value', 'operator': '<', 'compareValue': '40'}],
    'sellEntryConditions': [{'indicator': 'RSI', 'component': 'Value', 'operator': '>', 'compareValue': '60'}],
    **{side + kind: distance for side in ('buy', 'sell') for kind, distance in (('SL', 150), ('TP', 300))},
}


def settings(off='', out_of_reach='', **others):
    return {**dict.fromkeys(off.split(), 0), **dict.fromkeys(out_of_reach.split(), 1000), **others}


NO_HALTS = 'gov_reduce_pct gov_halt_pct gov_lossrun'
OPEN_V3 = settings(
    'pattern_gate require_struct_sl req_hi2_mom cooldown_bars gov_maxdd_enable',
    NO_HALTS,
    **{'conf_threshold': 50, 'allow_mature': 1, 'max_per_tf': 2},
)
OPEN_V4 = settings(
    'dif_enable htfdi_enable bbc_enable asv_enable xg_enable session_block open_guard_min cooldown_bars gov_maxdd_enable',
    NO_HALTS,
)

OPEN_V5 = settings(
    'EnableDailyLossLimit UseConsecLossPause EnableTimeFilters Inp_QuietGateBP Inp_SellExhaustN Inp_HX_On Inp_TX_R4_On'
    ' RiskPercent RiskRefEquity',
    'MaxDDFromPeakPct',
    **{'FixedLotSize': 0.1, 'H1_MACD_Threshold': -1000},
)
SHIPS_OFF_IN_V5 = {
    **dict.fromkeys(('UseADXSellGate', 'UseATRSellGate', 'Inp_OG_On', 'Inp_RX_On', 'Inp_XC_C_On', 'Inp_DBL_GateM1'), 1),
    **{'Inp_RX_Side': 2, 'MAEAbortWidth': 5, 'SellTP_Width': 4, 'Inp_XG_BuyMaxStochM5': 80, 'Inp_XG_SellMinStochB': 20},
}

# Short walks, so the swing books cannot wait for the averages of many days.
OPEN_PORTFOLIO = {
    **dict.fromkeys(('entryCooldownBars', 'bandsOn', 'maxDDGuardPct', 'warmupStartFrac', 'execAllowPts'), 0),
    **{'xGates': [], 'xConfirm': {}, 'rhHalt': {}, 'xss': {**SWINGS, 'trend': {}}},
}
MANAGED_BOOK = {'beOn': 1, 'beA': 300, 'beB': 20, 'tsOn': 1, 'tsA': 400, 'tsD': 250}

# test_fair_play.py runs only those that are named like their engine. The others vary its settings.
CONTENDERS = {
    'custom': Contender('custom', 6, **SOME_FORM),
    'v3': Contender('v3', 6, **OPEN_V3),
    'v3 by limit orders': Contender('v3', 6, **OPEN_V3, limit_entry=1),
    'v3 with aborts': Contender('v3', 6, **OPEN_V3, ti_mae_abort_frac=0.5, mae_abort_frac=0.6),
    'v3 with what else ships off': Contender(
        'v3', 6, **OPEN_V3, chop_veto=1, v3r1_on=1, ti_lock_trig_frac=0.3, ti_timestop=3, brk_pre_sec=240
    ),
    'v4': Contender('v4', 6, **OPEN_V4),
    'v4 with its breakout slots': Contender('v4', 6, **OPEN_V4, xb_en={'M5': 1, 'M15': 1}, mtf_sqz_enable=1),
    'v5': Contender('v5', 18, opens_late=True, **OPEN_V5),
    'v5 with what ships off': Contender('v5', 18, opens_late=True, **OPEN_V5, **SHIPS_OFF_IN_V5),
    'v6': Contender('v6', 13, days=48, **OPEN_PORTFOLIO),
    'v7': Contender('v7', 13, days=48, **OPEN_PORTFOLIO),
    'v7 with what ships off': Contender(
        'v7', 13, days=48, **OPEN_PORTFOLIO, books={label: MANAGED_BOOK for label, *_ in BOOKS}
    ),
}

Fill = namedtuple('Fill', 'time side lots price earned')


def random_walk(seed, step, days):
    """The 61 ticks of each minute, in points. Every tick is the toss of a coin; breaks take time but move nothing."""
    coin, price = Random(seed), 200_000
    for day in range(days):
        for minute in range(60, 1440) if day % 7 < 5 else ():
            ticks = list(accumulate(coin.choices((-step, step), k=60), initial=price))
            price = ticks[-1]
            yield MONDAY + day * 86_400 + minute * 60, ticks


def prices(seed, contender, share=1):
    """The walk, or its first part, as a series and as a tape."""
    return _prices(seed, contender.step, int(contender.days * share))


@lru_cache(maxsize=3)  # several contenders walk the same way
def _prices(seed, step, days):
    times, bars, bids = [], [], array('d')
    volume = Random(-seed)
    for time, ticks in random_walk(seed, step, days):
        times.append(time)
        ends = ticks[0], max(ticks), min(ticks), ticks[-1]
        bars.append([*(price * POINT for price in ends), volume.randrange(40, 400)])
        bids.extend(ticks)
    off = array('q', range(0, len(bids) + 1, 61))
    tape = TickPath([t // 60 for t in times], off, bids, array('d', [SPREAD]) * len(bids), step, POINT)
    return Series(times, *zip(*bars), 'M1'), tape


def fills(contender, series, tape=None):
    """What the engine trades, in the order of its entries."""
    cfg = BacktestConfig(spread_points=SPREAD, use_bar_spread=False)
    if tape:
        cfg.intrabar, cfg.tickpath, cfg.stop_fill, cfg.tickbar_skip = 'ticks', tape, 'tick', True
    run_portfolio = portfolio_runner(contender.engine)
    if run_portfolio:
        result = finished(run_portfolio(series, contender.engine, contender.params, cfg, None))
        found = [
            Fill(t['open_time'], t['side'], t['lots'], t['entry'], t['profit'] / t['lots'])
            for t in result['trades_list']
        ]
    else:
        _, broker = run(series, ENGINE_VERSIONS[contender.engine](dict(contender.params)), cfg)
        found = [Fill(t.open_time, t.side, t.lots, t.entry, t.profit / t.lots) for t in broker.trades]
    return sorted(found)


def finished(coroutine):
    try:
        while True:
            coroutine.send(None)
    except StopIteration as end:
        return end.value


def earnings(name, seed, share=1):
    """What each trade of a walk earned, in points, with the costs added back."""
    contender = CONTENDERS[name]
    return [fill.earned + SPREAD for fill in fills(contender, *prices(seed, contender, share))]


def errors_above_zero(values):
    """How far the mean lies above zero, in standard errors."""
    return mean(values) / (stdev(values) / sqrt(len(values)))


def lost_when_the_file_ends(contender, count=10):
    """Those of some trades that are missing, or differ, when the price file ends with the bar that opened them."""
    series, _ = prices(1, contender, A_THIRD)
    found = fills(contender, series)
    lost = []
    for trade in found[:: max(1, len(found) // count)][:count]:
        end = bisect_left(series.time, trade.time + 60 * contender.opens_late) + 1
        columns = (x[:end] for x in (series.time, series.o, series.h, series.l, series.c, series.v))
        again = fills(contender, Series(*columns, 'M1'))
        if trade[:4] not in [fill[:4] for fill in again]:
            lost.append(trade)
    return lost, len(found)


def _total(walk):
    earned = earnings(*walk)
    return sum(earned), len(earned)


def main(part='', walks=WALKS):
    with Pool(WALKERS) as pool:
        for name in CONTENDERS:
            if part in name:
                sums, trades = zip(*pool.map(_total, [(name, seed) for seed in range(int(walks))], chunksize=1))
                each = sum(sums) / max(sum(trades), 1)
                text = '%5.1f standard errors above zero: %s, %d trades, %.2f points each'
                print(text % (errors_above_zero(sums), name, sum(trades), each), flush=True)


if __name__ == '__main__':
    main(*sys.argv[1:])
