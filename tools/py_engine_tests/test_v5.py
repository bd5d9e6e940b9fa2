import unittest
from array import array

from market import walk
from test_backtest import MONDAY, paths_of
from test_custom import minutes, told

from py_engine.backtest import BacktestConfig, Broker, run
from py_engine.engines import ENGINE_VERSIONS
from py_engine.engines.v5 import readings
from py_engine.engines.v5.desk import Desk
from py_engine.engines.v5.settings import V5_DEFAULTS, readable, settings_of
from py_engine.engines.v5.vetoes import EXTREMES, STRETCHED, extremes, stretched
from py_engine.indicators import adx, demarker, rsi, stochastic, swing_structure
from py_engine.series import Series

SPREAD = 0.2
OFF = dict.fromkeys(
    (
        *('RiskPercent', 'RiskRefEquity', 'UseTrailingStop', 'UseMaxHold', 'EnableTimeFilters', 'Inp_QuietGateBP'),
        *('Inp_SellExhaustN', 'Inp_LLDojiBodyPct', 'Inp_SZ_On', 'Inp_DBL_On', 'Inp_XC_On', 'Inp_DIP_On', 'Inp_HX_On'),
        *(limit for _, limit, *_ in EXTREMES),
        *('Inp_TX_%s_On' % rule for rule, *_ in STRETCHED.values()),
    ),
    0,
)
CALM = {**OFF, 'BuySL_Width': 10, 'SellSL_Width': 10, 'MaxDDFromPeakPct': 1000, 'MaxDailyLossUSD': 1e9}
GATES_OFF = {'Inp_DBL_On': 1, 'Inp_DBL_GateM5': 0, 'Inp_DBL_GateM15': 0}


def mirrored(price):
    """As a short sees it: bid and ask change places, and so do up and down."""
    if isinstance(price, tuple):
        o, h, l, c = map(mirrored, price)
        return o, l, h, c
    return 4000 - SPREAD - price


def story(signals, prices, gaps=None, spreads=None, walked=False, start=MONDAY, **settings):
    """What the engine trades when momentum says 1 or -1 in some minutes. A trade opens a minute later, at 2000.

    `spreads` are those of single minutes, in points.
    """
    series = minutes(prices, gaps, start)
    first = len(series) - len(prices)
    if spreads:
        series.sp = array('d', [20] * first + [spreads.get(i, 20) for i in range(len(prices))])
    if walked:
        bars = zip(series.o, series.h, series.l, series.c)
        paths = [(o, l, h, c) if c >= o else (o, h, l, c) for o, h, l, c in bars]
        series.tb = paths_of([[round(100 * price) for price in path] for path in paths])
    engine = ENGINE_VERSIONS['v5']({**CALM, 'FixedLotSize': 1, **settings})
    begin = engine.begin

    def begin_with_signals(*run):
        begin(*run)
        engine.entries.wanted = lambda: signals.get((engine.desk.time - start) // 60, 0)

    engine.begin = begin_with_signals
    cfg = BacktestConfig(intrabar='legs' if walked else 'off')
    _, broker = run(series, engine, cfg)
    return engine, broker.trades


def closing(trade):
    return (*told(trade)[1:], round(trade.exit, 2))


class Exits(unittest.TestCase):
    """Each trade opens with minute 1: a BUY at 2000.20, or a SELL in a mirrored market."""

    def test_both_sides_on_plain_bars_and_along_paths(self):
        rises = [price for price in (2000, 2000, 2010, 2020, (2021, 2022, 2021, 2021)) for _ in range(5)]
        rises[21:25] = [2021] * 4
        fast = {'M5_MACD_Fast': 1, 'M5_MACD_Slow': 2, 'M5_MACD_Signal': 1}
        fast |= {'M5_Stoch_K': 3, 'M5_Stoch_D': 2, 'M5_Stoch_Slowing': 1}
        drops = [(2000, 2001, 2000, 2000), *[2000] * 4, *[1998] * 10]
        trails = {'UseTrailingStop': 1, 'TrailingActivatePts': 100, 'TrailingDistancePts': 50}
        sleeps = {'Inp_RX_On': 1, 'Inp_RX_Side': 'rx_both', 'Inp_RX_DepthR': 0.2, 'Inp_RX_ATRPeriod': 1}
        for name, settings, prices, expected in (
            ('the stop', {}, [2000, 2000, (2000, 2000, 1990, 1995)], ('sl', 2, 1990.2)),
            ('2 against it', {'MAEAbortWidth': 2}, [2000, 2000, (2000, 2000, 1998, 1999)], ('mae-abort', 2, 1998.2)),
            ('1.9 against it', {'MAEAbortWidth': 2}, [2000, 2000, (2000, 2000, 1998.3, 1999)], ('end', 2, 1999)),
            (
                'more than 3 minutes and 1 dollar under water',
                {'UseMaxHold': 1, 'MaxHoldMinutes': 3, 'MaxHoldLossWidth': 1},
                [2000, 2000, 1999, 1999, 1999.5, 1999.1],
                ('maxhold', 5, 1999.1),
            ),
            ('0.50 behind the best', trails, [2000, 2000, (2000, 2002, 2000, 2002), 2001], ('sl', 3, 2001.5)),
            ('not 1 ahead', trails, [2000, 2000, (2000, 2001.1, 2000, 2001.1), 2000], ('end', 3, 2000)),
            ('2 under water and no movement', sleeps, drops, ('quiet-exit', 10, 1998)),
            ('momentum fades', fast, [*rises, 2021, 2021], ('signal', 25, 2021)),
            ('and it is under water', fast, [*rises, 1999, 2000.1, 2000.2], ('signal', 27, 2000.2)),
            ('5 % less than ever', {'MaxDDFromPeakPct': 5}, [2000, 2000, 1996, 1995.2], ('floor', 3, 1995.2)),
        ):
            for side in (1, -1):
                for walked in (False, True):
                    with self.subTest(name, side=side, walked=walked):
                        told_prices = prices if side > 0 else list(map(mirrored, prices))
                        _, [trade] = story({0: side}, told_prices, walked=walked, **settings)
                        reason, minute, price = closing(trade)
                        price = price if side > 0 else round(4000 - price, 2)
                        self.assertEqual((trade.side, reason, minute, price), (side, *expected))

    def test_confirmed_exits(self):
        """The newest of two values is the lowest or the highest, once there are two."""
        for rule, side, prices, expected in (
            ('A', 1, [2000, 2000, *[1994] * 59], ('xc-a', 60, 1994)),
            ('D', 1, [2000, 2000, *[1994] * 19], ('xc-d', 15, 1994)),
            ('B', -1, [2000, 2000, *[2008] * 13, *[2006] * 16], ('xc-b', 30, 2006.2)),
            ('C', -1, [2000, 2000, *[2006] * 13, *[2007] * 16], ('xc-c', 30, 2007.2)),
            ('F', -1, [2000, 2000, *[2008] * 3, *[2007] * 6], ('xc-f', 10, 2007.2)),
        ):
            settings = {**dict.fromkeys(['Inp_XC_%s_On' % x for x in 'ABCDF'], 0), 'Inp_XC_On': 1, 'Inp_XC_Window': 2}
            own = {'On': 1, 'Depth': 6, 'Min': 10, 'Pct': 50, 'Period': 1}
            settings |= {'Inp_XC_%s_%s' % (rule, key): value for key, value in own.items()}
            settings |= {'Inp_XC_B_Period': 2, 'Inp_XC_B_Dev': 1, 'Inp_XC_C_HMA': 2}
            for change, expects in (({}, expected), ({'Inp_XC_%s_Depth' % rule: 9}, ('end',))):
                with self.subTest(rule, change=change):
                    _, [trade] = story({0: side}, prices, **{**settings, **change})
                    self.assertEqual(closing(trade)[: len(expects)], expects)

    def test_after_the_drawdown_stop_nothing_opens(self):
        engine, trades = story({0: 1, 10: 1}, [2000, 2000, 1990.3, *[2000] * 20], MaxDDFromPeakPct=5)
        self.assertEqual([closing(trade) for trade in trades], [('floor', 2, 1990.3)])
        self.assertEqual(engine.warnings, [])
        self.assertEqual(
            engine.META['warning'],
            'DRAWDOWN STOP reached 2025-01-06 00:02 UTC: equity 9010.00 was 9.90% below its peak 10000.00 (limit 5.0%).'
            ' All trades closed and no further trades in this run - live, the engine stays stopped until it is removed'
            ' from the chart and attached again.',
        )


class Joining(unittest.TestCase):
    """Second entries and add-ons, told for a BUY at 2000.20 that opens with minute 1, and mirrored."""

    def check(self, prices, expected, spreads=None, **settings):
        for side in (1, -1):
            told_prices = prices if side > 0 else list(map(mirrored, prices))
            with self.subTest(side=side):
                _, trades = story({0: side}, told_prices, spreads=spreads, **settings)
                found = [
                    (minute, round(trade.entry if side > 0 else 4000 - trade.entry, 2), trade.lots, reason)
                    for trade in trades
                    for _, reason, minute in [told(trade)]
                    if trade.tag in ('v5:clone', 'v5:addon')
                ]
                self.assertEqual(found, expected)

    def test_second_entry(self):
        """Due at minute 2, one after the first. It may be three minutes late."""
        calm, falls = [2000] * 10, [2000, (2000, 2000, 1990, 2000), *[2000] * 8]
        wide = lambda *minutes: dict.fromkeys(minutes, 150)
        for name, prices, spreads, settings, expected in (
            ('on time', [2000, 2000, 2001, 2001], {}, {}, [(3, 2001.2, 1, 'end')]),
            ('half the size', calm, {}, {'Inp_DBL_LotMult': 0.5}, [(9, 2000.2, 0.5, 'end')]),
            ('the spread is wide for a while', [*[2000] * 5, 2001, 2001], wide(1, 2, 3), {}, [(6, 2001.2, 1, 'end')]),
            ('the spread stays wide', calm, wide(1, 2, 3, 4), {}, []),
            ('the first one is gone', falls, {}, {}, []),
            ('momentum does not agree', calm, {}, {'Inp_DBL_GateM5': 1}, []),
            ('off', calm, {}, {'Inp_DBL_On': 0}, []),
        ):
            with self.subTest(name):
                self.check(prices, expected, spreads, **{**GATES_OFF, **settings})

    def test_momentum_of_its_timeframes(self):
        """Prices rise ever faster, and the first entry comes at minute 100."""
        prices = [round(2000 + i * i / 2000, 2) for i in range(110)]
        for side, opened in ((1, 2), (-1, 1)):
            gates = {'Inp_DBL_On': 1, 'Inp_DBL_GateM1': 1}
            _, trades = story({100: side}, prices, **gates, M5_MACD_Fast=2, M5_MACD_Slow=4, M5_MACD_Signal=2)
            self.assertEqual(len(trades), opened)

    def test_dip_add_on(self):
        """At 3.00 below the entry, 1997.20."""
        on, dip = {'Inp_DIP_On': 1}, (1999, 1999, 1996.9, 1998)
        for name, prices, settings, expected in (
            ('half the size', [2000, 2000, dip], {}, [(2, 1997.2, 0.5, 'end')]),
            ('a bar that opens lower', [2000, 2000, 1996], {}, [(2, 1996.2, 0.5, 'end')]),
            ('one only', [2000, 2000, dip, dip, 1998], {}, [(4, 1997.2, 0.5, 'end')]),
            ('not deep enough', [2000, 2000, (1999, 1999, 1997.1, 1998)], {}, []),
            ('too late', [*[2000] * 5, dip], {'Inp_DIP_Min': 4}, []),
            ('just in time', [*[2000] * 5, dip], {'Inp_DIP_Min': 5}, [(5, 1997.2, 0.5, 'end')]),
            ('it has its stop', [2000, 2000, dip, (1998, 1998, 1990, 1995)], {}, [(3, 1997.2, 0.5, 'sl')]),
            (
                'a share of nothing',
                [2000, 2000, dip, (1998, 1998, 1990, 1995), 1995],
                {'Inp_DIP_LotFactor': 0, 'MinLot': 0, 'Inp_DIP_GV_Window': 1},
                [(3, 1997.2, 0, 'sl')],
            ),
            (
                'and leaves with it',
                [2000, 2000, dip, 1998, 1998, 1998],
                {'UseMaxHold': 1, 'MaxHoldMinutes': 4, 'MaxHoldLossWidth': 2},
                [(5, 1997.2, 0.5, 'dip-with-parent')],
            ),
            (
                'the same bar has moved the stop beyond it',
                [2000, 2000, (2000, 2004, 1996, 2000), 2004],
                {'UseTrailingStop': 1},
                [],
            ),
        ):
            with self.subTest(name):
                self.check(prices, expected, **{**on, **settings})


class Breaks(unittest.TestCase):
    """A BUY at 2000.20 with its stop at 1990.20, and a break of an hour before minute 5."""

    def test_stops_around_a_break(self):
        late = [1985, 1995, (1995, 1995, 1989, 1992)]
        for name, after, expected in (
            ('the second bar opens beyond the stop', [1985, 1986, 1987], ('sg-vstop', 66, 1986)),
            ('the second bar reaches it', [1985, (1991, 1992, 1989, 1991), 1991], ('sg-vstop', 66, 1990.2)),
            ('only the first bar was beyond it', [1985, 1995, 1995], ('end', 67, 1995)),
            ('then the stop is back', late, ('sl', 67, 1990.2)),
        ):
            for side in (1, -1):
                with self.subTest(name, side=side):
                    prices = [*[2000] * 5, *after]
                    told_prices = prices if side > 0 else list(map(mirrored, prices))
                    _, [trade] = story({0: side}, told_prices, {5: 1})
                    reason, minute, price = closing(trade)
                    self.assertEqual((reason, minute, price if side > 0 else round(4000 - price, 2)), expected)
        _, [trade] = story({0: 1}, [*[2000] * 5, *late], {5: 1}, {5: 150, 6: 150, 7: 150})
        self.assertEqual(closing(trade), ('sg-vstop', 67, 1990.2), 'the engine goes on watching while spreads are wide')

    def test_exits_wait_a_moment(self):
        """Even one that outlasts the protection of stops ends within an M5 bar."""
        moment = {'Inp_SG_HoldSec': 150, 'Inp_SG_WindowSec': 120, 'MAEAbortWidth': 5}
        for fall, minute in ((7, 68), (8, 68), (9, 69)):
            prices = [*[2000] * fall, *[1994] * (12 - fall)]
            _, [trade] = story({0: 1}, prices, {5: 1}, **moment)
            self.assertEqual(closing(trade), ('mae-abort', minute, 1995.2))

    def test_a_sell_is_judged_by_the_usual_spread(self):
        """Its stop is at 2010. The price that it leaves at has the spread of the moment."""
        wide = dict.fromkeys(range(5, 9), 120)
        for high, expected in ((2009.7, ('end', 68, 2001.2)), (2009.8, ('sg-vstop', 67, 2011))):
            prices = [*[2000] * 7, (2000, high, 2000, 2000), 2000]
            _, [trade] = story({0: -1}, prices, {5: 1}, wide)
            self.assertEqual(closing(trade), expected)

    def test_no_entries_around_a_break(self):
        for minute, opened in ((0, 1), (65, 0), (70, 1)):
            _, trades = story({minute: 1}, [2000] * 15, {5: 1})
            self.assertEqual(len(trades), opened, minute)


class Vetoes(unittest.TestCase):
    def test_limits_are_read_at_the_last_closed_bar(self):
        """A value on its limit refuses, one a hair away does not. The values of a random walk tell the bars apart."""
        series = Series(range(MONDAY, MONDAY + 6000 * 300, 300), *walk(6000), 'M5')
        percent_k = lambda s, *periods: stochastic(s.h, s.l, s.c, *periods)[0]
        columns = {
            'Inp_XG_BuyMaxMDI_H1': lambda s: adx(s.h, s.l, s.c, 14)[2],
            'Inp_XG_BuyMaxSwingM5': lambda s: swing_structure(s.h, s.l, s.c, 14, 3)[2],
            'Inp_XG_BuyMaxFishM15': readings.fisher,
            'Inp_XG_SellMinDeMM5': lambda s: demarker(s.h, s.l, 14),
            'Inp_XG_SellMinRSIM15': lambda s: rsi(s.c, 14),
            'Inp_XG_SellMinDeMH1': lambda s: demarker(s.h, s.l, 14),
            **dict.fromkeys(('Inp_XG_BuyMaxStochM5', 'Inp_XG_SellMinStochM5'), lambda s: percent_k(s, 14, 3, 3)),
            **dict.fromkeys(('Inp_XG_BuyMaxStochB', 'Inp_XG_SellMinStochB'), lambda s: percent_k(s, 15, 6, 6)),
            **dict.fromkeys(('Inp_HX_BuyPct', 'Inp_HX_SellPct'), lambda s: readings.lead_rank(s, 16, 32, 25, 100)),
        }
        rows = [(limit, side, way, tf, columns[limit], {}) for side, limit, way, tf, *_ in EXTREMES]
        for (what, side), (rule, limit, way, tf, column) in STRETCHED.items():
            switch = {'Inp_TX_%s_On' % rule: 1, 'what': what}
            rows.append(('Inp_TX_%s_%s' % (rule, limit), side, way, tf, column, switch))
        for limit, side, way, tf, column, more in rows:
            with self.subTest(limit):
                slow = series.resample(tf)
                values = column(slow)
                bar = next(i for i in range(len(slow) - 2, 0, -1) if values[i] > 0)
                now = series.time.index(slow.time[bar + 1])  # the first moment that knows this bar
                found = []
                for distance in (0, 1e-6):
                    level = values[bar] + way * distance
                    settings = {**OFF, 'Inp_HX_On': 1, 'Inp_HX_Window': 100, **more, limit: level}
                    desk = Desk(series, Broker(BacktestConfig()), BacktestConfig(), readable(settings_of(settings)))
                    [refuses] = [stretched(desk, more['what'], side)] if more else extremes(desk, side)
                    found.append(refuses(now))
                self.assertEqual(found, [True, False])

    def test_what_refuses_an_entry(self):
        """Bars of 30, 15 or 5 minutes before minute 60, where an entry is wanted."""
        flat = [2000] * 60
        doji = lambda low, high: [*flat[:30], (2000, high, low, 1999.95), *[1999.95] * 29]
        waves = [2000, 2000, 2000, 2000, 2000, 2002, 2002, 2002, 2002, 2002] * 6
        fresh_low = [*flat[:45], *[1999] * 15]
        for name, side, before, settings, opened in (
            ('a dead market', 1, flat, {'Inp_QuietGateBP': 1}, False),
            ('a deviation of 1 in 2000: 5 bp', 1, waves * 2, {'Inp_QuietGateBP': 5.1}, False),
            ('and enough of it', 1, waves * 2, {'Inp_QuietGateBP': 4.9}, True),
            ('sells need none', -1, flat, {'Inp_QuietGateBP': 1}, True),
            ('a fresh low', -1, fresh_low, {'Inp_SellExhaustN': 3}, False),
            ('too few bars to tell', -1, [*fresh_low, *[1999.5] * 15], {'Inp_SellExhaustN': 50}, False),
            ('no fresh low', -1, [*fresh_low, *[1999.5] * 15], {'Inp_SellExhaustN': 3}, True),
            ('a doji: wicks of 30 and 65 %', 1, doji(1999.3, 2000.3), {'Inp_LLDojiBodyPct': 10}, False),
            ('a doji before a sell', -1, doji(1999.3, 2000.3), {'Inp_LLDojiBodyPct': 10}, False),
            ('wicks of 20 and 75 %', 1, doji(1999.2, 2000.2), {'Inp_LLDojiBodyPct': 10}, True),
            ('an hour without trend', -1, flat, {'UseADXSellGate': 1}, False),
            ('an hour that no buy needs', 1, flat, {'UseADXSellGate': 1, 'UseATRSellGate': 1}, True),
        ):
            with self.subTest(name):
                _, trades = story({len(before): side}, [*before, *before[-1:] * 3], **settings)
                self.assertEqual(bool(trades), opened)

    def test_a_run_without_trades_says_why(self):
        for signals, settings, text in (
            ({}, {}, 'No signal was judged: 73 M5 bars came before the indicators had enough data.'),
            ({60: 1}, {'Inp_QuietGateBP': 1}, '1 signal without a trade: a filter of the engine refused it.'),
            ({60: 1}, {'BuySL_Width': 3000}, '1 signal without a trade: a stop or target that far from the price lies'),
        ):
            engine, _ = story(signals, [2000] * 63, **settings)
            engine.end()
            self.assertIn(text, engine.META['warning'])

    def test_the_other_side(self):
        """A BUY at 2000.20 has lost 3.2 of its 10, a SELL 3.2 as well."""
        cases = (1, 0, 31, 1), (1, 0, 33, 2), (1, 2, 31, 2), (-1, 0, 31, 1), (-1, 1, 31, 2)
        for first, guard, least, opened in cases:
            with self.subTest(first=first, guard=guard, least=least):
                prices = [2000, 2000, *[2000 - 3 * first] * 10]
                guards = {'Inp_OG_On': 'yes', 'Inp_OG_Side': guard, 'Inp_OG_MinLossPct': least}
                _, trades = story({0: first, 5: -first}, prices, **guards)
                self.assertEqual(len(trades), opened)

    def test_hours(self):
        for day, clock, opened in (
            (0, (14, 25), 1),
            (0, (14, 30), 0),
            (0, (15, 25), 0),
            (0, (15, 30), 1),
            (3, (18, 25), 0),
            (3, (18, 30), 1),
            (4, (20, 55), 1),
            (4, (21, 0), 0),
        ):
            with self.subTest(day=day, clock=clock):
                start = MONDAY + 86400 * day + 3600 * clock[0] + 60 * clock[1]
                _, trades = story({0: 1}, [2000] * 3, start=start, EnableTimeFilters=1)
                self.assertEqual(len(trades), opened)


class Sizes(unittest.TestCase):
    def test_lots(self):
        for settings, lots in (
            ({'RiskPercent': 1}, 0.1),  # 100 of 10,000, and a stop costs 1,000 a lot
            ({'RiskPercent': 1, 'BuySL_Width': 20}, 0.05),
            ({'RiskPercent': 1, 'RiskBaseEquity': 50_000}, 0.5),
            ({'RiskPercent': 0.01}, 0.01),
            ({'RiskRefEquity': 20_000}, 0.5),
            ({}, 1),
        ):
            for side in (1, -1):
                _, [trade] = story({0: side}, [2000] * 3, **settings)
                self.assertEqual(trade.lots, lots, settings)

    def test_a_quiet_market_halves_distances_and_doubles_lots(self):
        """The hour before had a range."""
        quiet = {'Inp_SZ_On': 1, 'Inp_SZ_Mode': 2, 'Inp_SZ_Min': 0.5, 'Inp_SZ_Max': 0.5}
        for side, entry, stop in ((1, 2000.2, 1995.2), (-1, 2000, 2005)):
            prices = [(2000, 2001, 2000, 2000), *[2000] * 63]
            _, [trade] = story({60: side}, prices, RiskPercent=1, UseTrailingStop=1, **quiet)
            self.assertEqual((trade.entry, trade.sl0, trade.lots), (entry, stop, 0.2))

    def test_ranges_beside_the_usual_ones(self):
        """Bars of a height of 4, then of 8: 24 of them reach as far as 4."""
        heights = [4] * 30 + [8] * 30
        nothing = [0] * 60
        series = Series(range(60), nothing, heights, nothing, nothing, nothing, 'H1')
        for settings, before, at_31 in (
            ((1, 1, 8, 8, 0.1, 9), (23, 1), 1),
            ((2, 1, 8, 8, 0.1, 9), (3, 1), 1),
            ((3, 1, 8, 16, 0.1, 9), (23, 1), 0.75),
            ((1, 2, 8, 8, 0.1, 9), (47, 1), 1),
            ((2, 1, 8, 8, 0.1, 0.7), (3, 1), 0.7),
            ((2, 1, 0, 0, 0.1, 9), (59, 1), 1),
        ):
            sizes = readings.size_ratios(series, *settings)
            self.assertEqual((sizes[before[0]], sizes[31]), (before[1], at_31), settings)

    def test_after_losses(self):
        """A signal every five minutes. A BUY is stopped out two minutes later, and loses 100."""
        falls = [2000, 2000, (2000, 2000, 1989, 2000), 2000, 2000]
        pause = {'UseConsecLossPause': 1, 'ConsecLossLimit': 2, 'ConsecLossPauseMin': 10}
        for name, settings, gaps, opened in (
            ('a pause of ten minutes', pause, {}, [0, 5, 20]),
            ('no pause', {'UseConsecLossPause': 0}, {}, [0, 5, 10, 15, 20]),
            ('the day is lost', {'MaxDailyLossUSD': 150}, {}, [0, 5]),
            ('the next day is not', {'MaxDailyLossUSD': 150}, {10: 24}, [0, 5, 1455, 1460]),
        ):
            with self.subTest(name):
                always = dict.fromkeys(range(0, 1500, 5), 1)
                settings = {'UseConsecLossPause': 0, 'FixedLotSize': 0.1, **settings}
                _, trades = story(always, falls * 5, gaps, **settings)
                self.assertEqual([(trade.open_time - MONDAY) // 60 for trade in trades], opened)

    def test_governors(self):
        """Two stops in a row are too many. Small trades go on until the last two together have won."""
        up, down = [(2000, 2011, 2000, 2000), (2000, 2000, 1994, 2000)]
        prices = [price for bar in (up, up, down, down, down) for price in (2000, 2000, bar, 2000, 2000)]
        watched = {'Inp_GV_Window': 2, 'Inp_GV_TripStops': 1, 'Inp_GV_StopUnit': 1000, 'UseConsecLossPause': 0}
        always = dict.fromkeys(range(0, 25, 5), -1)
        _, trades = story(always, prices, SellTP_Width=5, **watched)
        self.assertEqual([trade.lots for trade in trades], [1, 1, 0.01, 0.01, 1])

        dips = [2000, 2000, (2000, 2000, 1996, 1996), (1996, 1996, 1989, 2000), 2000] * 2
        watched = {'Inp_DIP_GV_Window': 1, 'Inp_DIP_GV_Trip': 0.5, 'Inp_GV_StopUnit': 1000, 'Inp_DIP_On': 1}
        _, trades = story({0: 1, 5: 1}, dips, **watched)
        self.assertEqual([trade.lots for trade in trades if trade.tag == 'v5:addon'], [0.5, 0.01])


class Settings(unittest.TestCase):
    def test_bad_ones_end_the_run_before_its_first_bar(self):
        for params, message in (
            ({'M5_Stoch_K': '', 'BuySL_Width': ''}, 'These settings need a number: M5_Stoch_K, BuySL_Width.'),
            ({'H1_MACD_Slow': 0}, 'These settings must be above 0: H1_MACD_Slow.'),
            ({'TrailingDistancePts': -30}, 'These settings must be above 0: TrailingDistancePts.'),
            ({'H1_MACD_Slow': 9.5}, 'These settings must be whole numbers: H1_MACD_Slow.'),
            ({'Inp_SZ_Mode': 4}, 'Inp_SZ_Mode must be 1, 2 or 3.'),
        ):
            with self.assertRaises(ValueError) as caught:
                ENGINE_VERSIONS['v5'](params)
            self.assertEqual(str(caught.exception), message)

    def test_what_may_be_empty_and_what_is_not_the_engines_own(self):
        params = {'Inp_WG_FridayFromHour': '', 'Inp_OG_Side': '', 'Inp_DIP_GV_Window': '', 'risk_pct': 0.5}
        engine = ENGINE_VERSIONS['v5'](params)
        self.assertEqual(engine.p, {**V5_DEFAULTS, **params})
        read = readable(engine.p)
        self.assertEqual([read[name] for name in params], [0, 0, 0, 0.5])

    def test_what_a_run_must_be_told(self):
        minute, five = (
            Series(range(0, 90 * step, step), *[[2000] * 90] * 5, tf) for step, tf in ((60, 'M1'), (300, 'M5'))
        )
        gated = {'UseADXSellGate': 1, 'Inp_XC_E_On': 'on', 'Inp_XC_G_On': 1}
        for series, params, beginnings in (
            (minute, {}, []),
            (five, {}, ['base series is M5, not M1. This engine trails 30 points behind price;']),
            (minute, {'UseATRSellGate': 1, **gated, 'Inp_XC_On': 0}, ['legacy SELL gate(s) armed: ADX + ATR. Gated']),
            (
                minute,
                gated,
                ['legacy SELL gate(s) armed: ADX. ', 'exit confirmation rule E ', 'exit confirmation rule G '],
            ),
        ):
            engine = ENGINE_VERSIONS['v5'](params)
            run(series, engine, BacktestConfig())
            told_texts = engine.META.get('warning', '').split('  |  ')
            self.assertEqual(engine.warnings, told_texts if beginnings else [])
            self.assertTrue(all(map(str.startswith, engine.warnings, beginnings)), engine.warnings)
            self.assertEqual(len(engine.warnings), len(beginnings))
        for tf in ('H1', 'H4'):
            with self.assertRaisesRegex(ValueError, '^cannot resample %s -> M5$' % tf):
                run(five.resample(tf), ENGINE_VERSIONS['v5'](), BacktestConfig())
