import unittest
from types import SimpleNamespace

from fair_play import Contender, prices
from packed import MONDAY

from py_engine.backtest import BacktestConfig, Broker, run
from py_engine.engines import ENGINE_VERSIONS
from py_engine.engines.shadows import ShadowCurve
from py_engine.engines.v3.entries import PATTERNS, Plan, Signals, plan_entry
from py_engine.engines.v3.governor import Governor
from py_engine.series import Series
from py_engine.vi_dazorozoveza import IECompartments
from py_engine.vi_dazorozoveza.phases import PH_IGNITION, PH_YOUNG

V3 = ENGINE_VERSIONS['v3']
QUIET = [(2000, 2001, 1999, 2000)] * 130  # M5 bars of 2 dollars, none of which is a turn
PLAIN = {'use_trailing_stop': 0, 'ti_phase_exit': 0, 'ti_be_progress': 9, 'ti_be_eqpct': 99}


def m5(bars, gap_before=None):
    times = [MONDAY + 300 * i + (7200 if gap_before is not None and i >= gap_before else 0) for i in range(len(bars))]
    return Series(times, *zip(*bars), [100] * len(bars), 'M5')


def run_of(side, bars, gap_before=None, spread=0, balance=10_000, **settings):
    """An M5 trade is wanted once, at the end of the quiet bars: its stop lies 3 dollars away, its target 6."""
    engine = V3({**PLAIN, 'require_struct_sl': 0, **settings})
    begin, wanted = engine.begin, MONDAY + 300 * len(QUIET)

    def begin_with_signal(*run):
        begin(*run)
        engine.signals.side = lambda tf, now: side if tf == 'M5' and now == wanted else 0

    engine.begin = begin_with_signal
    cfg = BacktestConfig(balance, spread_points=spread, use_bar_spread=False)
    _, broker = run(m5(QUIET + bars, gap_before and gap_before + len(QUIET)), engine, cfg)
    return engine, broker


def trades_of(*trade, **settings):
    return run_of(*trade, **settings)[1].trades


def story(side, bars, gap_before=None, **settings):
    """How the trade ends, at what price, and how many bars later. A sell lives through the same in a mirror."""
    if side < 0:
        bars = [(4000 - o, 4000 - l, 4000 - h, 4000 - c) for o, h, l, c in bars]
    wanted = MONDAY + 300 * len(QUIET)
    return [
        (trade.reason, round(trade.exit if side > 0 else 4000 - trade.exit, 6), (trade.close_time - wanted) // 300)
        for trade in trades_of(side, bars, gap_before, **settings)
    ]


def flat(price):
    return price, price, price, price


class Trades(unittest.TestCase):
    def test_how_a_trade_ends(self):
        up, dip = (2000, 2002, 2000, 2002), (2002, 2002, 1999.5, 2000)
        at_break_even = {'ti_be_progress': 0.25, 'ti_be_off_frac': 0.05}
        sinks = (2000, 2000, 1998.4, 1999)
        for name, bars, settings, expected in (
            ('stop', [flat(2000), (2000, 2000, 1996, 1997)], {}, ('sl', 1997, 1)),
            ('target', [flat(2000), (2000, 2007, 2000, 2006)], {}, ('tp', 2006, 1)),
            ('break-even, a twentieth of the way beyond the entry', [up, dip], at_break_even, ('sl', 2000.3, 1)),
            ('break-even by a profit of 0.3 % of equity', [up, dip], {'ti_be_eqpct': 0.3}, ('sl', 2000, 1)),
            ('a quarter of the way locked', [up, dip], {'ti_lock_trig_frac': 0.3}, ('sl', 2001.5, 1)),
            ('too little to lock', [up, dip], {'ti_lock_trig_frac': 0.4}, ('end', 2000, 1)),
            ('trailing in shares of the stop', [up, dip], {'use_trailing_stop': 1}, ('sl', 2001.82, 1)),
            ('in points', [up, dip], {'use_trailing_stop': 1, 'trail_mode': 0}, ('sl', 2001.4, 1)),
            ('the other side trails', [up, dip], {'use_trailing_stop': 1, 'trail_side': 9}, ('end', 2000, 1)),
            ('abort at the close', [sinks, dip], {'ti_mae_abort_frac': 0.5}, ('mae-abort', 1999, 1)),
            ('abort at its line', [sinks, dip], {'mae_abort_frac': 0.5}, ('mae-abort-mc', 1998.5, 1)),
            ('no abort while the range grows', [sinks, dip], {'mae_abort_frac': 0.5, 'mae_chop_only': 1}, ('end', 2000, 1)),
            ('time is up', [flat(2000)] * 4, {'ti_timestop': 2}, ('timestop', 2000, 2)),
            ('safe trades have time', [up, *[flat(2002)] * 3], {'ti_timestop': 2, **at_break_even}, ('end', 2002, 3)),
        ):
            for side in (1, -1):
                with self.subTest(name, side=side):
                    self.assertEqual(story(side, bars, **settings), [expected])

    def test_stops_stand_far_away_during_a_break(self):
        """It comes before the third bar; stops are back after the reopening's first five minutes."""
        parked = {'brk_pre_sec': 240, 'brk_post_sec': 300}
        spike, below = (2000, 2000, 1990, 2000), (2000, 2000, 1995, 1995)
        calm, sinks = [flat(2000)] * 2, [flat(1998)] * 2
        for name, bars, settings, expected in (
            ('a spike passes', [*calm, spike, flat(2000), flat(2000)], parked, ('end', 2000, 28)),
            ('without protection', [*calm, spike, flat(2000)], {}, ('sl', 1997, 26)),
            ('the far stop holds', [*calm, (2000, 2000, 1980, 1990)], parked, ('sl', 1985, 26)),
            ('never nearer than before', [*calm, *sinks], {**parked, 'brk_widen_r': 0}, ('end', 1998, 27)),
            ('afterwards the stop counts', [*calm, flat(2000), flat(2000), below], parked, ('sl', 1997, 28)),
            ('beyond it, the market price', [*calm, below, flat(1995), flat(1995)], parked, ('sl', 1995, 27)),
        ):
            for side in (1, -1):
                with self.subTest(name, side=side):
                    self.assertEqual(story(side, bars, gap_before=2, **settings), [expected])

    def test_an_abort_loses_at_least_the_spread(self):
        for side in (1, -1):
            (trade,) = trades_of(side, [flat(2000)] * 2, spread=20, mae_abort_frac=0.01)
            self.assertEqual((trade.reason, round(side * (trade.exit - trade.entry), 6)), ('mae-abort-mc', -0.2))

    def test_limit_orders_wait_for_their_price_and_pay_no_more(self):
        """0.8 dollars away, since no zone serves. The ask has to get there for a buy."""
        limit = {'limit_entry': 1}
        for name, side, bars, expected in (
            ('the bid alone is there', 1, [flat(2000), (2000, 2000, 1999.3, 2000), flat(2000)], []),
            ('the ask is there, too', 1, [flat(2000), (2000, 2000, 1999.2, 2000), flat(2000)], [1999.4]),
            ('a sell', -1, [flat(2000), (2000, 2000.8, 2000, 2000), flat(2000)], [2000.8]),
            ('too late', 1, [flat(2000)] * 3 + [(2000, 2000, 1999, 2000), flat(2000)], []),
        ):
            with self.subTest(name):
                found = trades_of(side, bars, spread=20, limit_entry=1)
                self.assertEqual([round(trade.entry, 6) for trade in found], expected)

    def test_a_gap_behind_the_signal_takes_stop_and_target_along(self):
        """Planned at 2000 with a stop at 1997, filled at 1990: below its own stop it would be stopped out at once."""
        for side, price in ((1, 1990), (-1, 2010)):
            [trade] = trades_of(side, [flat(price)] * 2)
            self.assertEqual([trade.entry, trade.sl0, trade.tp0], [price, price - 3 * side, price + 6 * side])


class Entries(unittest.TestCase):
    def test_the_market_decides_as_its_view_tells(self):
        """Phase, confluence, pattern and momentum of each moment, asked in another way."""
        series, _ = prices(3, Contender('v3', 6, days=9, on_ticks=False))
        view = IECompartments(series)
        engine = V3()
        engine.begin(series, Broker(BacktestConfig()), BacktestConfig())
        buys = sells = 0
        for tf, step in (('M5', 300), ('M30', 1800)):
            for now in range(series.time[0] + 130 * step, series.time[-1], step):
                side = view.IE_Direction(tf, 2, now)
                wanted = (
                    view.IE_Phase(tf, 2, now) in (PH_IGNITION, PH_YOUNG)
                    and side * view.IE_SnapField(tf, 4, 'hist', now) > 0
                    and view.IE_Confidence(tf, side, now) >= 58
                    and not view.IE_HiVeto(tf, side, now)
                    and any(view.IE_Pattern(tf, name, now) for name in PATTERNS[side])
                )
                self.assertEqual(engine.signals.side(tf, now), side if wanted else 0, (tf, now))
                buys, sells = buys + (wanted and side > 0), sells + (wanted and side < 0)
        self.assertGreater(min(buys, sells), 10)

    def test_more_gates(self):
        """A sell at 13:00 on M5, wanted by all else, with a confidence of 70."""
        snapshot = SimpleNamespace(valid=True, hist=-0.5, atr=2)
        h4 = SimpleNamespace(series=m5([flat(100 + i % 2) for i in range(90)]))
        for name, settings, tf, j, expected in (
            ('none of them', {}, 'M5', 80, True),
            ('no sells from 12 to 15', {'v3r1_hr_from': 12, 'v3r1_hr_to': 15}, 'M5', 80, False),
            ('from 22 to 14', {'v3r1_hr_from': 22, 'v3r1_hr_to': 14}, 'M5', 80, False),
            ('from 13 to 13 is never', {'v3r1_hr_from': 13, 'v3r1_hr_to': 13}, 'M5', 80, True),
            ('momentum is stretched', {'v3r1_hi2_hist_max_atr': 0.25}, 'M5', 80, False),
            ('not yet', {'v3r1_hi2_hist_max_atr': 0.26}, 'M5', 80, True),
            ('too much agreement', {'v3r1_m5_score_max': 70}, 'M5', 80, False),
            ('of M5 alone', {'v3r1_m5_score_max': 70}, 'M15', 80, True),
            ('below the H4 line', {'v3r1_sell_below_h4': 2}, 'M5', 80, True),
            ('above it', {'v3r1_sell_below_h4': 2}, 'M5', 81, False),
            ('without a line', {'v3r1_sell_below_h4': 2}, 'M5', 18, False),
        ):
            with self.subTest(name):
                off = dict.fromkeys((key for key in V3.DEFAULTS if key.startswith('v3r1')), 0)
                signals = Signals(V3({**off, **settings}).p, {'H4': h4})
                h4.at = lambda now, j=j: SimpleNamespace(index=j)
                self.assertEqual(signals._is_admitted(tf, -1, snapshot, 70, 13 * 3600), expected)

    def test_a_run_without_trades_says_why(self):
        once = '1 signal without a trade: '
        for side, settings, reason in (
            (0, {}, 'No entry signal: 14 closed bars were judged, and none gave one.'),
            (1, {'balance': 500}, once + '0.5% of $500 is less than the $3 that the smallest lot risks.'),
            (1, {'rk_min_rr': 3}, once + 'a filter of the engine refused it.'),
            (1, {'limit_entry': 1}, once + 'the price did not reach its order in time.'),
            (1, {}, None),
        ):
            with self.subTest(reason):
                engine, broker = run_of(side, [flat(2000)] * 9, **settings)
                engine.end()
                self.assertEqual((engine.META.get('warning'), not broker.trades), (reason, bool(reason)))

    def test_stop_target_and_size(self):
        """Bars of 2 dollars. The bid is 2000, the ask 2000.20, the equity 10,000: a stop of 3 dollars takes 0.16 lots."""
        zones = [1990, 1997.5, 2001.5, 2006]
        at = {'limit_entry': 1}
        for name, side, settings, found, expected in (
            ('behind a zone', 1, {}, zones, (2000.2, 1997, 2006, True)),
            ('a sell', -1, {}, zones, (2000, 2002, 1990, True)),
            ('without zones', 1, {}, [], (2000.2, 1997.2, 2006.2, False)),
            ('never nearer than the least', 1, {'rk_min_sl_atr': 2}, zones, (2000.2, 1996.2, 2008.2, False)),
            ('never further than the most', 1, {'rk_max_sl_atr': 1.5}, zones, (2000.2, 1997.2, 2006, False)),
            ('too little to win', 1, {'rk_min_rr': 2}, zones, None),
            ('a limit at a zone', 1, at, zones, (1997.5, 1995.9, 2001.5, True)),
            ('a limit without a zone', 1, at, [2006], (1999.4, 1996.4, 2006, False)),
            ('no better price', 1, {**at, 'limit_retrace_atr': 0}, [], None),
        ):
            with self.subTest(name):
                bar = SimpleNamespace(zones=found, atr=2)
                plan = plan_entry(V3(settings).p, BacktestConfig(), 'M5', bar, side, 2000, 10_000, 1)
                shown = plan and (round(plan.price, 6), round(plan.sl, 6), round(plan.tp, 6), plan.has_structure)
                self.assertEqual(shown, expected)
        bar = SimpleNamespace(zones=[], atr=2)
        sizes = [plan_entry(V3().p, BacktestConfig(), 'M5', bar, 1, 2000, 10_000, size).lots for size in (1, 0.5, 0.05)]
        self.assertEqual(sizes, [0.16, 0.08, 0])


class Governance(unittest.TestCase):
    """Its steps on M5 bars at 2000: what happens, and the size of the next trade."""

    def setUp(self):
        self.now = 0

    def size(self, governor, equity=10_000, high=2000, low=2000, tf='M5'):
        self.now += 3600
        governor.watch(equity)
        return governor.multiplier(tf, high, low, self.now, equity)

    def test_an_account_halts_and_comes_back_through_paper_trades(self):
        governor = Governor(V3().p, 10_000)
        plan = Plan('M5', 1, 2000, 1990, 2020, 2.0, 0.1, True)
        sizes = [self.size(governor, equity) for equity in (10_000, 9_700, 9_701, 9_500, 9_900)]
        self.assertEqual(sizes, [1, 0.5, 1, 0, 0])
        governor.shadow(plan)
        self.assertEqual(self.size(governor, 9_500, low=1990), 0)  # lost, as the stop comes first
        governor.shadow(plan)
        # Won: back to half its size, until the account has earned 3 % more.
        sizes = [self.size(governor, equity, high=2020) for equity in (9_500, 9_500, 9_784, 9_785, 9_785)]
        self.assertEqual(sizes, [0, 0.5, 0.5, 0.5, 1])

    def test_a_book_halts_after_losses_in_a_row(self):
        governor = Governor(V3().p, 10_000)
        for profit in (*[-1] * 5, 0, *[-1] * 5):
            governor.count('M5', profit)
        self.assertEqual(self.size(governor), 1)
        governor.count('M5', -1)
        self.assertEqual((self.size(governor), self.size(governor, tf='H1')), (0, 1))
        for _ in range(2):
            governor.shadow(Plan('M5', 1, 2000, 1990, 2020, 2.0, 0.1, True))
        sizes = [self.size(governor, high=2020) for _ in range(11)]
        self.assertEqual(sizes, [0] * 10 + [0.5], 'a halt lasts for twelve bars')
        governor.count('M5', 12)
        self.assertEqual(self.size(governor), 1, 'the book has never earned more')

    def test_paper_trades_at_a_new_top_have_won_everything_back(self):
        curve = ShadowCurve()
        for result in (-1, 2.1, 2.3):  # as floats, the way down and up again ends a hair above the top
            curve.add(result)
        self.assertTrue(curve.has_recovered(3, share=1))

    def test_a_freeze_is_final(self):
        bars = [flat(2000), flat(1700), flat(1700), flat(3000)]
        wide = {'risk_pct': 30, 'rk_atr_sl_atr': 160}
        for settings, expected in (
            ({}, ('tier0', 1700)),
            ({'gov_halt_pct': 15}, ('tp', 2640)),  # the halts must come first
            ({'gov_maxdd_enable': 0}, ('tp', 2640)),
        ):
            with self.subTest(settings):
                self.assertEqual([(t.reason, t.exit) for t in trades_of(1, bars, **wide, **settings)], [expected])
        governor = Governor(V3().p, 10_000)
        for equity in (8_499, 20_000):
            governor.watch(equity)
            self.assertTrue(governor.has_frozen)


if __name__ == '__main__':
    unittest.main()
