import unittest
from types import SimpleNamespace

from fair_play import Contender, prices
from packed import MONDAY
from test_v3 import QUIET, flat, m5

from py_engine.backtest import BacktestConfig, Broker, run
from py_engine.engines import ENGINE_VERSIONS
from py_engine.engines.v4.gates import Gates, Sessions
from py_engine.engines.v4.governor import Brake, Governor
from py_engine.series import Series

V4 = ENGINE_VERSIONS['v4']
NO_GATES = dict.fromkeys(('xg_enable', 'bbc_enable', 'session_block', 'open_guard_min', 'trail_enable', 'ti_be', 'ti_lock'), 0)
WANTED = MONDAY + 300 * len(QUIET)


def run_of(side, bars, **settings):
    """One M5 trade is wanted, at the end of the quiet bars of 2 dollars: its stop lies 4 dollars away, its target 24."""
    engine = V4({**NO_GATES, **settings})
    engine._signal = lambda tf, j: side if tf == 'M5' and j == len(QUIET) - 1 else 0
    _, broker = run(m5(QUIET + bars), engine, BacktestConfig(spread_points=0, use_bar_spread=False))
    return engine, broker


def story(side, bars, **settings):
    """How the trade ends, at what price, and how many bars later.

    Without a spread a sell lives through the same in a mirror.
    """
    if side < 0:
        bars = [(4000 - o, 4000 - l, 4000 - h, 4000 - c) for o, h, l, c in bars]
    _, broker = run_of(side, bars, **settings)
    return [
        (trade.reason, round(trade.exit if side > 0 else 4000 - trade.exit, 6), (trade.close_time - WANTED) // 300)
        for trade in broker.trades
    ]


class Trades(unittest.TestCase):
    def test_how_a_trade_ends(self):
        """The price rises by 7 dollars, which is more than a quarter of the way, and comes back within the bar."""
        up, dip = (2000, 2007, 2000, 2000.5), (2000.5, 2001, 1999, 1999.5)
        small = 2000, 2002, 2000, 2002
        high, near = (2000, 2009, 2000, 2008), (2008, 2008, 2005.5, 2006)
        trail = {'trail_enable': 1, 'trail_act_k_tf': {}, 'trail_dst_k_tf': {}}
        greedy = {'ti_lock': 1, 'ti_lock_trig': 0.1, 'ti_lock_frac': 0.5}
        for name, bars, settings, expected in (
            ('stop', [flat(2000), (2000, 2000, 1995, 1997)], {}, ('sl', 1996, 1)),
            ('target', [flat(2000), (2000, 2025, 2000, 2006)], {}, ('tp', 2024, 1)),
            ('break-even', [up, dip], {'ti_be': 1}, ('sl', 2000, 1)),
            ('at a profit of 0.2 % of equity', [small, dip], {'ti_be': 1, 'ti_be_eqpct': 0.2}, ('sl', 2000, 1)),
            ('neither', [small, dip], {'ti_be': 1}, ('end', 1999.5, 1)),
            ('a quarter of the way locked', [high, near], {'ti_lock': 1}, ('sl', 2006, 1)),
            ('too little to lock', [up, dip], {'ti_lock': 1}, ('end', 1999.5, 1)),
            ('more to lock than the price has shown', [up, dip], greedy, ('end', 1999.5, 1)),
            ('no distance to trail at', [high, near], {**trail, 'trail_dst_k': 0}, ('end', 2006, 1)),
            ('trailing as the account does', [high, near], trail, ('sl', 2008.76, 1)),
            ('as the book does', [high, near], {**trail, 'trail_dst_k_tf': {'M5': 0.5}}, ('sl', 2007, 1)),
            ('not yet', [high, near], {**trail, 'trail_act_k_tf': {'M5': 2.5}}, ('end', 2006, 1)),
            ('in points', [high, near], {**trail, 'trail_mode': 0}, ('sl', 2008.4, 1)),
            ('not in this book', [high, near], {**trail, 'trail_tf': {'M5': 0}}, ('end', 2006, 1)),
        ):
            for side in (1, -1):
                with self.subTest(name, side=side):
                    self.assertEqual(story(side, bars, **settings), [expected])

    def test_a_run_without_trades_says_why(self):
        filtered = '1 signal without a trade: a filter of the engine refused it.'
        for side, settings, reason in (
            (0, {}, 'No entry signal: 116 closed bars were judged, and none gave one.'),
            (1, {'tf_sl': {'M5': 0}}, filtered),  # no way to a stop
            (1, {'bbc_enable': 1}, filtered),
            (1, {}, None),
        ):
            with self.subTest(**settings):
                engine, broker = run_of(side, [flat(2000)] * 2, **settings)
                engine.end()
                self.assertEqual((engine.META.get('warning'), not broker.trades), (reason, bool(reason)))


class Signals(unittest.TestCase):
    def test_what_each_kind_of_book_enters_on(self):
        series, _ = prices(3, Contender('v4', 6, days=8, on_ticks=False))
        engine = V4()
        engine.begin(series, Broker(BacktestConfig()), BacktestConfig())
        market, bars = engine.market['M5'], series.resample('M5')
        for j in range(40, len(bars)):
            top, bottom, close = max(bars.h[j - 20 : j]), min(bars.l[j - 20 : j]), bars.c[j]
            self.assertEqual(engine._signal('M5', j), (close > top) - (close < bottom))
            was, now = market.hist[j - 1], market.hist[j]
            engine.p['tf_arch']['M5'], engine.p['tf_adx']['M5'] = 1, 0
            self.assertEqual(engine._signal('M5', j), 1 if was <= 0 < now else -1 if was >= 0 > now else 0)
            engine.p['tf_arch']['M5'] = 0
            lead = market.di[j] if abs(market.di[j]) > 2 else now
            self.assertEqual(engine._signal('M5', j), 1 if lead > 0 else -1)
            engine.p['tf_adx']['M5'] = market.adx[j] + 0.1
            self.assertEqual(engine._signal('M5', j), 0)
            engine.p['tf_arch']['M5'], engine.p['tf_adx']['M5'] = 2, 0

    def test_breakout_slots(self):
        """M5 and the lead of M15, which grows from 1 to 3."""
        for name, hist, main, signal, lead, floor, expected in (
            ('a buy', 1, 60, 50, [1, 2, 3], 25, 1),
            ('a sell', -1, 40, 50, [-1, -2, -3], 25, -1),
            ('momentum is against it', -1, 60, 50, [1, 2, 3], 25, 0),
            ('the stochastic falls', 1, 50, 60, [1, 2, 3], 25, 0),
            ('and is too low', 1, 60, 50, [1, 2, 3], 60, 0),
            ('the lead shrinks', 1, 60, 50, [1, 3, 2], 25, 0),
            ('something is missing', 1, 60, float('nan'), [1, 2, 3], 25, 0),
        ):
            with self.subTest(name):
                engine = V4({'xb_stoch_floor': floor, 'xb_sqz_enable': 0})
                own = SimpleNamespace(hist=[hist], stoch_k=[main], stoch_d=[signal])
                engine.market = {'M5': own, 'M15': SimpleNamespace(di=lead)}
                engine.frames = {'M15': SimpleNamespace(closed=[2])}
                self.assertEqual(engine._breaks_out('M5', 0, 'M15', 0), expected)


def gates(settings, **fields):
    """At the close of the run's bar 0, on which bar 5 of every timeframe closes."""
    frames = {
        tf: SimpleNamespace(closed=[5], seconds=300, closed_by=lambda now: 5, series=m5(QUIET))
        for tf in ('M5', 'M15', 'M30', 'H1', 'H4')
    }
    made = object.__new__(Gates)
    made.p, made.frames = V4(settings).p, frames
    made.market = {tf: SimpleNamespace(**{name: of[tf] for name, of in fields.items()}) for tf in frames}
    return made


def same(values):
    return dict.fromkeys(('M5', 'M15', 'M30', 'H1', 'H4'), values)


class Filters(unittest.TestCase):
    def test_the_lead_of_buyers_or_sellers_grows(self):
        honest = {'resident_depth3': 0}
        for lead, settings, side, expected in (
            ([0, 0, 0, 1, 2, 3], {}, 1, True),
            ([0, 0, 0, 5, 2, 3], {}, 1, True),  # the engine reads no further back
            ([0, 0, 0, 5, 2, 3], honest, 1, False),
            ([0, 0, 0, -2, -1, 3], honest, 1, True),
            ([0, 0, 0, -2, -1, 3], {}, 1, False),
            ([0, 0, 0, -1, -2, -3], {}, -1, True),
            ([0, 0, 0, -1, -2, -3], {}, 1, False),
            ([0, 0, 0, float('nan'), 2, 3], {}, 1, False),
            ([0, 0, 0, 1, 2, 3], {'dif_bars': 6}, 1, False),
        ):
            with self.subTest(lead=lead, side=side, **settings):
                self.assertEqual(gates(settings, di=same(lead)).direction_grows('M5', 5, side, 0), expected)

    def test_the_next_timeframe_agrees(self):
        last = lambda value: [0] * 5 + [value]
        for tf, lead, momentum, asks, side, expected in (
            ('M5', 1, -1, 0, 1, True),
            ('M5', 1, -1, 1, 1, False),
            ('M5', 1, 1, 1, 1, True),
            ('M5', 0, 1, 0, 1, False),
            ('M5', 1, 1, 0, -1, False),
            ('H4', 1, 1, 0, -1, True),  # has none above it
        ):
            with self.subTest(tf, lead=lead, asks=asks, side=side):
                made = gates({'htfdi_hist': asks}, di=same(last(lead)), hist=same(last(momentum)))
                self.assertEqual(made.next_timeframe_agrees(tf, 5, side, 0), expected)

    def test_the_books_vote(self):
        """M5 and H1 vote by their last breakout, M15 by momentum, M30 and H4 by the direction of a clear trend."""
        for ups, tf, expected in (
            ('M5 M15 M30 H1 H4', 'M30', 100),
            ('M30 H1', 'M30', 56.25),
            ('M30 H1', 'M5', 40),
            ('M15 M30', 'H4', 14.2857143),
        ):
            with self.subTest(ups, tf=tf):
                votes = {name: [0] * 5 + [1 if name in ups.split() else -1] for name in same(0)}
                kinds = {'last_breakout': votes, 'hist': votes, 'direction': votes, 'adx': same([20] * 6)}
                for limit, passes in ((expected - 0.001, True), (expected + 0.001, False)):
                    self.assertEqual(gates({'asv_thresh': limit}, **kinds).books_agree(tf, 5, 1, 0), passes)

    def test_extreme_entry_guards(self):
        rising = [flat(100 + i) for i in range(40)]
        rules = {'M5': [['M5', 'AROON_UP', 'BUY', 100.0], ['M5', 'AROON_UP', 'SELL', 99.0], ['H4', 'CCI', 'BUY', 0.0]]}
        engine = V4({'xg_rules': rules})
        engine.begin(m5(rising), Broker(BacktestConfig()), BacktestConfig())
        found = [engine.gates._is_no_extreme('M5', j, side) for j in (13, 14) for side in (1, -1)]
        self.assertEqual(found, [True, True, False, True], 'a missing value refuses nothing')
        engine = V4({'xg_rules': {'M15': rules['M5']}})
        engine.begin(m5(rising), Broker(BacktestConfig()), BacktestConfig())
        self.assertTrue(engine.gates._is_no_extreme('M5', 14, 1))

    def test_phases(self):
        """The quiet bars are over: each is a dollar higher than the one before."""
        bars = [*QUIET, *[(2000 + i, 2001 + i, 2000 + i, 2001 + i) for i in range(20)]]
        for mask, of_book, side, expected in (
            (63, 0, 1, True),
            (0, 0, 1, True),
            (1 << 3 | 1 << 4 | 1 << 5, 0, 1, True),  # young, mature, exhausted
            (1 << 1 | 1 << 2, 0, 1, False),
            (1 << 3 | 1 << 4 | 1 << 5, 0, -1, False),  # against the trend it has none
            (1, 0, -1, True),
            (63, 1, 1, False),
        ):
            with self.subTest(mask=mask, of_book=of_book, side=side):
                engine = V4({'phg_enable': 1, 'phg_mask': mask, 'phg_mask_tf': {'M5': of_book}})
                engine.begin(m5(bars), Broker(BacktestConfig()), BacktestConfig())
                self.assertEqual(engine.gates._has_phase('M5', 145, side), expected)

    def test_hours(self):
        """Minutes from 22:40 on, with a break of an hour after the third."""
        times = [MONDAY + 22 * 3600 + 2400 + 60 * i + (3600 if i > 2 else 0) for i in range(9)]
        series = Series(times, *[[1] * 9] * 5, 'M1')
        for settings, expected in (
            ({'session_block': 0}, '000000011'),
            ({'session_block': 0, 'open_guard_min': 0}, '111111111'),
            ({'open_guard_min': 0}, '111000000'),
            ({'open_guard_min': 0, 'session_block_to': 1422}, '111111111'),
        ):
            with self.subTest(settings):
                sessions = Sessions(series, V4(settings).p)
                self.assertEqual(''.join(str(int(sessions.allow(i, t + 60))) for i, t in enumerate(times)), expected)


class Governance(unittest.TestCase):
    def sizes(self, governor, equities, high=2000, low=2000):
        found = []
        for equity in equities:
            governor.resolve_shadows(high, low)
            governor.watch(equity)
            found.append(governor.multiplier('M5'))
        return found

    def halted(self, **settings):
        governor = Governor(V4({'gov_shadow_min_n': 2, 'gov_reengage_min_r': 3, **settings}).p, 10_000)
        self.assertEqual(self.sizes(governor, [10_000, 9_700, 9_701, 9_500]), [1, 0.5, 1, 0])
        for reward in (2, 1):
            governor.shadow('M5', 1, 1990, 2020, reward)
        return governor

    def test_an_account_comes_back_through_paper_trades(self):
        governor = self.halted()
        self.assertEqual(self.sizes(governor, [9_500]), [0])
        self.assertEqual(self.sizes(governor, [9_500, 9_500], high=2020), [0.5, 0.5])
        governor.count('H1', 1)  # the first profit since then
        self.assertEqual(self.sizes(governor, [9_500, 9_500, 9_000]), [0.5, 1, 0.5], 'the next halt is out of reach')
        self.assertEqual(self.sizes(governor, [10_001, 9_500]), [1, 0], 'until a new peak')

    def test_other_ways_back(self):
        governor = self.halted(gov_unpin_mode=0)
        found = self.sizes(governor, [9_500, 9_784, 9_785, 9_785], high=2020)
        self.assertEqual(found, [0.5, 0.5, 0.5, 1], 'three percent more than at the restart')
        governor = self.halted(gov_reengage_min_r=3.1)
        self.assertEqual(self.sizes(governor, [9_500], high=2020), [0])
        governor = self.halted(gov_halt_anchor=0)
        self.assertEqual(self.sizes(governor, [9_500, 9_100, 9_025], high=2020), [0.5, 0.5, 0])

    def test_a_book_halts_after_losses_in_a_row(self):
        governor = Governor(V4({'gov_shadow_min_n': 1}).p, 10_000)
        for profit in (*[-1] * 7, 0, *[-1] * 7):
            governor.count('M5', profit)
        self.assertEqual(self.sizes(governor, [10_000]), [1])
        governor.count('M5', -1)
        self.assertEqual((self.sizes(governor, [10_000]), governor.multiplier('H1')), ([0], 1))
        governor.shadow('M5', -1, 2010, 1990, 1)
        self.assertEqual(self.sizes(governor, [10_000], low=1990), [0.5])
        governor.count('M5', 16)
        self.assertEqual(self.sizes(governor, [10_000]), [1])

    def test_a_freeze_closes_everything(self):
        bars = [flat(2000), flat(1700), flat(1700), flat(3000)]
        self.assertEqual(story(1, bars, risk_pct=30, tf_sl={'M5': 200}), [('tier0', 1700, 2)])
        governor = Governor(V4().p, 10_000)
        self.assertEqual(self.sizes(governor, [8_499, 20_000]), [0, 0])

    def test_the_brake_holds_until_the_month_is_over(self):
        day = 86400
        for mode, expected in ((0, '0000'), (1, '0010'), (2, '0110')):
            with self.subTest(mode):
                brake = Brake(V4({'brake_mode': mode}).p)
                days = ((0, 10_000), (1, 11_000), (2, 10_400), (3, 9_500), (26, 9_500))
                found = [brake.holds(MONDAY + n * day, equity) for n, equity in days]
                self.assertEqual(''.join(str(int(held)) for held in found[1:]), expected)


class Run(unittest.TestCase):
    def test_settings(self):
        build = lambda **settings: V4(settings).p
        self.assertEqual(build(tf_sl={'M5': 3})['tf_sl'], {**V4.DEFAULTS['tf_sl'], 'M5': 3})
        self.assertEqual(build(phg_mask_tf={'M5': 3})['phg_mask_tf'], {'M5': 3})
        build()['tf_sl']['M5'] = 9
        self.assertEqual(V4().p, V4.DEFAULTS)
        for settings, message in (
            ({'risk_pct': '', 'tf_sl': {'M5': ''}}, 'need a number: risk_pct, tf_sl.M5'),
            ({'ph_hist_slope_cut': 0}, 'must be above 0: ph_hist_slope_cut'),
            ({'xg_rules': {'M5': [['M5', 'X', 'BUY', 1]]}}, 'guards know no X'),
        ):
            with self.subTest(message), self.assertRaisesRegex(ValueError, message):
                V4(settings)
