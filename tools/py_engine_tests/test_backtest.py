import unittest
from itertools import accumulate
from math import fsum, nan
from random import Random

from py_engine.backtest import BacktestConfig, TrailSpec, run, trade_row
from py_engine.series import Series, TickBar

MONDAY = 1_735_776_000 + 4 * 86400  # 6 January 2025
SPREAD = 0.2  # the 20 points of the default settings


def series_of(bars, start=MONDAY, step=60, spreads=None, tb=None):
    """Bars are (open, high, low, close)."""
    times = [start + i * step for i in range(len(bars))]
    return Series(times, *zip(*bars), [1] * len(bars), 'M1', sp=spreads, tb=tb)


def paths_of(paths, spreads=(-32768, -32768), intervals=()):
    """Paths in cents. The spreads are those at the high and at the low of each bar."""
    n = len(paths)
    return TickBar([0] * n, [0] * n, [spreads[0]] * n, [spreads[1]] * n, [0] * n, paths, 100, *intervals)


class Script:
    """Does on each bar what the script says for it."""

    def __init__(self, actions):
        self.actions = actions

    def begin(self, series, broker, cfg):
        self.series, self.broker = series, broker

    def on_bar(self, i):
        if i in self.actions:
            self.actions[i](self.broker, self.series.c[i], self.series.time[i])


def buy(sl=0, tp=0, lots=1, tag='M5', trail=None, abort=0.0, side=1):
    def act(broker, price, t):
        pos = broker.open(side, lots, price, sl, tp, t, tag)
        pos.trail, pos.mae_abort = trail, abort

    return act


def sell(*args, **more):
    return buy(*args, side=-1, **more)


def trades(bars, actions, **settings):
    figures, broker = run(series_of(bars), Script(actions), BacktestConfig(**settings))
    return broker.trades, figures


class Fills(unittest.TestCase):
    def test_entry_exit_and_profit(self):
        """Decided on the first bar, ended with the last: at 101 or the next open, 102, and at 105."""
        bars = [(100, 101, 99, 101), (102, 103, 101, 103), (103, 106, 103, 105)]
        waits = {'fill_next_open': False}
        for name, act, settings, entry, exit, profit in (
            ('a buy pays the spread at its entry', buy(), {}, 102.2, 105, 280),
            ('a sell at its exit', sell(), {}, 102, 105.2, -320),
            ('at the given price', buy(), waits, 101.2, 105, 380),
            ('sold at the given price', sell(), waits, 101, 105.2, -420),
            ('execution costs both times', buy(), {'exec_cost_pts': 2}, 102.22, 104.98, 276),
            ('sold with execution costs', sell(), {'exec_cost_pts': 2}, 101.98, 105.22, -324),
            ('commission once, for two lots', buy(lots=2), {'commission_per_lot': 7}, 102.2, 105, 546),
            ('worth more', sell(), {'tick_value_per_lot': 10}, 102, 105.2, -3200),
        ):
            with self.subTest(name):
                [trade], figures = trades(bars, {0: act}, **settings)
                self.assertAlmostEqual(trade.entry, entry)
                self.assertAlmostEqual(trade.exit, exit)
                self.assertAlmostEqual(trade.profit, profit)
                self.assertEqual(figures['net_profit'], profit)
                self.assertEqual(trade.reason, 'end')

    def test_nothing_comes_after_the_last_bar(self):
        [trade], _ = trades([(100, 101, 99, 101)], {0: buy()})
        self.assertAlmostEqual(trade.entry, 101.2)

    def test_the_spread_of_the_bars(self):
        spreads = [nan, 30, nan, 0]
        opened = []
        note = lambda broker, price, t: opened.append(round(broker.spread(), 5))
        for settings, expected in (({}, [0.2, 0.3, 0.3, 0.3]), ({'use_bar_spread': False}, [0.2] * 4)):
            opened.clear()
            run(
                series_of([(1, 2, 1, 2)] * 4, spreads=spreads),
                Script(dict.fromkeys(range(4), note)),
                BacktestConfig(**settings),
            )
            self.assertEqual(opened, expected)


class Exits(unittest.TestCase):
    """Told for a buy; a sell lives it in a mirror, where bid and ask change places."""

    def check(self, bars, levels, expected, **settings):
        """The entry is at 100: bought at the ask, when the bid opens at 99.8."""
        mirrored = [tuple(200 - SPREAD - x for x in (o, l, h, c)) for o, h, l, c in bars]
        sl, tp = levels
        for act, prices, side in (
            (buy(sl, tp), bars, 1),
            (sell(sl and 200 - sl, tp and 200 - tp), mirrored, -1),
        ):
            [trade], _ = trades([prices[0], *prices], {0: act}, **settings)
            self.assertAlmostEqual(trade.entry, 100)
            self.assertEqual(trade.reason, expected[0])
            self.assertAlmostEqual(trade.exit, 100 + side * (expected[1] - 100))
            self.assertAlmostEqual(trade.profit, 100 * (expected[1] - 100))

    def test_what_the_range_reaches(self):
        calm = (99.8, 100, 99.6, 99.9)
        wide = (99.8, 103, 97, 101)
        gap = (96, 97, 95, 96.5)
        jump = (105, 106, 97, 105)
        for name, bars, levels, expected, settings in (
            ('the stop', [calm, wide], (97, 0), ('sl', 97), {}),
            ('the target', [calm, wide], (0, 103), ('tp', 103), {}),
            ('both: the stop', [calm, wide], (98, 102), ('sl', 98), {}),
            ('both: the target', [calm, wide], (98, 102), ('tp', 102), {'sl_first': False}),
            ('neither', [calm, wide], (96.99, 103.01), ('end', 101), {}),
            ('on the very bar of the entry', [wide], (98, 0), ('sl', 98), {}),
            ('a gap beyond the stop', [calm, gap], (98, 0), ('sl', 98), {}),
            ('a gap beyond the stop, as it is', [calm, gap], (98, 0), ('sl', 96), {'gap_fill': True}),
            ('a gap beyond the target, as it is', [calm, jump], (98, 102), ('tp', 105), {'gap_fill': True}),
            ('no gap', [calm, wide], (98, 102), ('sl', 98), {'gap_fill': True}),
        ):
            with self.subTest(name):
                self.check(bars, levels, expected, **settings)

    def test_a_short_stop_touched_exactly(self):
        """The sum of bid and spread misses one in four of these by a hair."""
        for cents in range(200_000, 200_200):
            high, stop = cents / 100, (cents + 20) / 100
            bar = (high - 1, high, high - 2, high - 1)
            [trade], _ = trades([bar, bar], {0: sell(sl=stop)})
            self.assertEqual((trade.reason, trade.exit), ('sl', stop))

    def test_levels_moved_by_the_engine(self):
        def move(stop):
            def act(broker, price, t):
                broker.positions[0].sl = stop

            return act

        bars = [(100, 100, 100, 100), (100, 104, 99, 103), (103, 105, 102, 104), (104, 105, 101, 101)]
        [trade], _ = trades(bars, {0: buy(sl=95), 1: move(100), 2: move(102)})
        self.assertEqual((trade.reason, trade.exit, trade.sl0), ('sl', 102, 95))
        self.assertEqual(trade.sl_path, [(MONDAY, 95), (MONDAY + 120, 100), (MONDAY + 180, 102)])
        self.assertAlmostEqual(trade.mfe, 4.8)
        self.assertAlmostEqual(trade.mae, 1.2)
        row = trade_row(trade, 'M5')
        self.assertEqual((row['side'], row['profit'], row['mfe'], row['mae']), ('BUY', 180, 4.8, 1.2))

    def test_closing_twice(self):
        def twice(broker, price, t):
            [pos] = broker.positions
            broker.close(pos, price, t, 'x')
            broker.close(pos, price, t, 'x')

        with self.assertRaisesRegex(ValueError, r'^Position \d+ is already closed\.$'):
            trades([(1, 1, 1, 1)] * 3, {0: buy(), 1: twice})


class Figures(unittest.TestCase):
    def test_swap_by_the_night(self):
        """Daily bars over a weekend: Monday to Wednesday, and on the Friday to the Monday."""
        bar = (100, 100, 100, 100)
        for name, day, days, nights in (
            ('to Tuesday', 0, 1, 1),
            ('to Wednesday', 1, 1, 3),
            ('over the weekend', 4, 3, 3),
            ('a week', 0, 7, 9),
        ):
            with self.subTest(name):
                series = series_of([bar] * 3, MONDAY + day * 86400, days * 86400)
                # Bought on the first bar, closed on the second: the third must cost nothing.
                close = lambda broker, price, t: broker.close_all(price, t)
                cfg = BacktestConfig(swap_long_points=-5, swap_short_points=2)
                for act, points in ((buy(lots=2), -5), (sell(lots=2), 2)):
                    figures, broker = run(series, Script({0: act, 1: close}), cfg)
                    self.assertEqual(figures['swap_paid'], points * 2 * nights)
                    profit = fsum(trade.profit for trade in broker.trades)
                    self.assertAlmostEqual(figures['net_profit'], profit + figures['swap_paid'])

    def test_swap_of_a_position_closed_in_parts(self):
        def part(broker, price, t):
            broker.close_part(broker.positions[0], 0.5, price, t, 'part')

        series = series_of([(100, 100, 100, 100)] * 4, MONDAY, 86400)
        close = lambda broker, price, t: broker.close_all(price, t)
        script = Script({0: buy(lots=2), 1: part, 2: close})
        figures, broker = run(series, script, BacktestConfig(swap_long_points=-4))
        # One night for 2 lots, then three for the 1.5 that are left.
        self.assertEqual([trade.swap for trade in broker.trades], [-2, -6 - 18])
        self.assertEqual(figures['swap_paid'], -26)

    def test_statistics(self):
        """Lots of 1, 2 and 3 over one bar of 2 dollars each: +180, -440 and, after the spread alone, -60."""
        flat, up = (100, 100, 100, 100), (100, 102, 100, 102)
        close = lambda broker, price, t: broker.close_all(price, t)
        bars = [flat, up, flat, up, flat, flat]
        script = {0: buy(tag='A-M15'), 1: close, 2: sell(tag='M15', lots=2), 3: close, 4: buy(tag='', lots=3)}
        _, figures = trades(bars, script)
        expected = {
            'trades': 3,
            'net_profit': -320,
            'gross_profit': 180,
            'gross_loss': 500,
            'profit_factor': 0.36,
            'win_rate': 33.3,
            'final_balance': 9680,
            'max_drawdown_pct': round(100 * 500 / 10180, 2),
            'intrabar': 'off',
            'net_profit_is_bound': False,
        }
        self.assertEqual({key: figures[key] for key in expected}, expected)
        m15 = {'trades': 2, 'wins': 1, 'net': -260, 'gross_profit': 180, 'gross_loss': 440}
        rest = {'trades': 1, 'wins': 0, 'net': -60, 'gross_profit': 0, 'gross_loss': 60}
        self.assertEqual(
            figures['by_tf'],
            {
                'M15': {**m15, 'win_rate': 50, 'profit_factor': 0.41},
                '?': {**rest, 'win_rate': 0, 'profit_factor': 0},
            },
        )

    def test_a_profit_that_costs_have_eaten_up_is_no_win(self):
        bars = [(2900, 2900, 2900, 2900)] * 2 + [(2900, 2900.27, 2900, 2900.27)]
        [trade], figures = trades(bars, {0: buy()}, commission_per_lot=7)
        self.assertGreater(trade.profit, 0, 'a rounding error')
        self.assertEqual((figures['win_rate'], figures['by_tf']['M5']['wins']), (0, 0))

    def test_a_win_is_what_shows_as_one(self):
        """0.6 cents by the price and 0.2 cents of swap are written as 0.01 and 0.00."""
        series = series_of([(100, 100, 100, 100)] * 2 + [(100.6, 100.6, 100.6, 100.6)], MONDAY, 43200)
        cfg = BacktestConfig(spread_points=0, tick_value_per_lot=0.01, swap_long_points=-20)
        figures, _ = run(series, Script({0: buy(lots=0.01)}), cfg)
        self.assertEqual((figures['win_rate'], figures['by_tf']['M5']['wins']), (100, 1))

    def test_a_profit_that_the_swap_has_eaten_up_is_a_loss_in_every_figure(self):
        """A sell earns 180 dollars by the price, and pays three times 120 on the night to Wednesday."""
        series = series_of([(102, 102, 102, 102)] * 2 + [(100, 100, 100, 100)], MONDAY + 86400, 43200)
        figures, broker = run(series, Script({0: sell()}), BacktestConfig(swap_short_points=-120))
        self.assertAlmostEqual(broker.trades[0].profit, 180)
        loss = {'gross_profit': 0, 'gross_loss': 180, 'win_rate': 0, 'profit_factor': 0}
        self.assertEqual({name: figures[name] for name in loss}, loss)
        self.assertEqual(figures['net_profit'], -180)
        self.assertEqual(figures['by_tf']['M5'], {**loss, 'trades': 1, 'wins': 0, 'net': -180})

    def test_without_trades(self):
        _, figures = trades([(1, 2, 1, 2)] * 3, {})
        self.assertEqual((figures['win_rate'], figures['profit_factor'], figures['by_tf']), (0, None, {}))
        self.assertEqual(figures['resolution']['note'], 'no mechanical exit distances in this book')

    def test_what_the_largest_position_was_worth(self):
        """In times of the equity: 3 lots are worth 30,000 at a price of 100."""
        for lots, value, leverage in ((1, 1, 1), (3, 1, 3), (3, 2, 6)):
            bars, actions = [(100, 100, 100, 100)] * 4, {0: buy(lots=lots), 2: buy(lots=0.1)}
            costs = {'spread_points': 0, 'tick_value_per_lot': value}
            self.assertEqual(trades(bars, actions, **costs)[1]['leverage'], leverage)

    def test_whether_the_profit_can_be_believed(self):
        """Bars of 200 points. The trailing distance counts, or the abort distance where that is smaller."""
        bars = [(100, 101, 99, 100)] * 3
        for trail, abort, settings, p10, ok, note in (
            (
                5,
                0.0,
                {},
                500,
                True,
                r'^OK: p10 exit 500\.0 pts vs 200\.0 pts resolution \(median bar range\) = 2\.50x; ',
            ),
            (5, 3.0, {}, 300, False, r'^SUB-RESOLUTION: .* = 1\.50x; need 2\.00x\. NET is an UPPER BOUND'),
            (5, 3.0, {'res_min_ratio': 0}, 300, True, r'^guard disabled'),
            (
                1,
                0.0,
                {'intrabar': 'legs'},  # of which these bars have none
                100,
                False,
                r'vs 200\.0 pts resolution \(median bar range\)',
            ),
        ):
            with self.subTest(note):
                _, figures = trades(bars, {0: buy(trail=TrailSpec(9, trail), abort=abort)}, **settings)
                guard = figures['resolution']
                self.assertEqual((guard['exit_dist_p10_pts'], guard['ok']), (p10, ok))
                self.assertEqual(figures['net_profit_is_bound'], not ok)
                self.assertRegex(guard['note'], note)


class RandomWalk(unittest.TestCase):
    def test_chance_loses_its_costs(self):
        """Coin tosses on a random walk lose spread, slippage and commission, whatever ends the trades."""
        random = Random(7)
        price, paths = 200_000, []
        for _ in range(20_000):
            steps = random.choices((-10, 10), k=12)
            paths.append(list(accumulate(steps, initial=price)))
            price = paths[-1][-1]
        bars = [[x / 100 for x in (path[0], max(path), min(path), path[-1])] for path in paths]
        series = series_of(bars, tb=paths_of(paths))

        class Tosses(Script):
            def on_bar(self, i):
                if not self.broker.positions:
                    self.actions(self.broker, self.series.c[i])

        def levels(broker, price):
            side = random.choice((-1, 1))
            at = price + SPREAD * (side < 0)
            broker.open(side, 1, price, at - side, at + side, 0)

        def trailing(broker, price):
            levels(broker, price)
            broker.positions[0].tp = 0
            broker.positions[0].trail = TrailSpec(0.2, 0.9)

        for act, intrabar in ((levels, 'off'), (levels, 'legs'), (trailing, 'legs')):
            with self.subTest(act.__name__ + ' ' + intrabar):
                cfg = BacktestConfig(intrabar=intrabar, exec_cost_pts=2, commission_per_lot=6, balance=1e6)
                figures, _ = run(series, Tosses(act), cfg)
                self.assertGreater(figures['trades'], 1000)
                self.assertAlmostEqual(figures['net_profit'] / figures['trades'], -30, delta=6)


if __name__ == '__main__':
    unittest.main()
