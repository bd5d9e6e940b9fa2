import tempfile
import unittest
import zipfile
from array import array
from pathlib import Path

from test_backtest import MONDAY, Script, buy, paths_of, sell, series_of

from py_engine.backtest import BacktestConfig, TrailSpec, run
from py_engine.tickpath import TickPath

NO_SPREAD = -32768


def walked(paths, act, spreads=(NO_SPREAD, NO_SPREAD), intervals=(), **settings):
    """One position, opened for the second bar at the first point of its path."""
    bars = [[x / 100 for x in (path[0], max(path), min(path), path[-1])] for path in paths]
    tb = paths_of(paths, spreads, intervals)
    tb.t_hi[0] = 65535
    figures, broker = run(series_of(bars, tb=tb), Script({0: act}), BacktestConfig(intrabar='legs', **settings))
    return broker.trades[0], figures


class Legs(unittest.TestCase):
    def test_the_path_decides(self):
        """Told for a buy at 100, when the bid opens at 99.8. A sell lives it in a mirror: bid and ask change places."""
        trail = TrailSpec(1, 2, 0.5)
        young, aged = (TrailSpec(1, 0.5, pct=0.5, age_s=age, pct_aged=0.25) for age in (61, 60))
        for name, path, (sl, tp), more, expected in (
            ('up first: the target', (9980, 10300, 9700), (98, 102), {}, ('tp', 102)),
            ('down first: the stop', (9980, 9700, 10300), (98, 102), {}, ('sl', 98)),
            ('both on a falling leg: the target', (9980, 10150, 10250, 9700), (98, 101), {}, ('tp', 101)),
            ('the abort line before the stop', (9980, 9700, 10300), (98, 102), {'abort': 1.5}, ('mae-abort', 98.5)),
            ('the stop before the abort line', (9980, 9700, 10300), (98, 102), {'abort': 2.5}, ('sl', 98)),
            ('neither', (9980, 10199, 9801, 10100), (98, 102), {}, ('end', 101)),
            ('no trailing before the gain', (9980, 10099, 9850, 9900), (98, 0), {'trail': trail}, ('end', 99)),
            ('trailing from the next leg on', (9980, 10400, 10100, 10300), (98, 0), {'trail': trail}, ('sl', 102)),
            ('no step smaller than the least', (9980, 10300, 10340, 10110), (98, 0), {'trail': trail}, ('end', 101.1)),
            ('without a stop at first', (9980, 10400, 10100, 10300), (0, 0), {'trail': trail}, ('sl', 102)),
            ('no distance to trail at', (9980, 10400, 10100, 10300), (98, 0), {'trail': TrailSpec(1, 0)}, ('end', 103)),
            ('giving back half', (9980, 10400, 10100, 10300), (0, 0), {'trail': young}, ('sl', 102)),
            ('after a minute, a quarter', (9980, 10400, 10100, 10300), (0, 0), {'trail': aged}, ('sl', 103)),
        ):
            mirrored = [19980 - x for x in path]
            with self.subTest(name):
                trade, _ = walked([path[:1], path], buy(sl, tp, **more))
                self.assertEqual((trade.reason, round(trade.exit, 6)), expected)
                trade, _ = walked([mirrored[:1], mirrored], sell(sl and 200 - sl, tp and 200 - tp, **more))
                self.assertEqual((trade.reason, round(200 - trade.exit, 6)), expected)

    def test_what_happens_within_a_leg(self):
        """From 99.8 to 103 and on to 104, straying up to 0.5 above its ends, with a drop of 1.5 on the first leg."""
        path = [9980, 10300, 10400]
        intervals = [[[0, 0], row] for row in ([50, 0], [0, 0], [150, 10], [10, 10])]
        for name, act, expected in (
            ('the stray reaches the target', buy(tp=103.4), ('tp', 103.4)),
            ('the drop reaches the trailing distance', buy(trail=TrailSpec(1, 1.5)), ('sl', 102)),
            ('the drop is too small', buy(trail=TrailSpec(1, 1.6)), ('end', 104)),
            ('the stop is already there', buy(sl=99, trail=TrailSpec(1, 5)), ('end', 104)),
        ):
            with self.subTest(name):
                trade, _ = walked([path[:1] * 3, path], act, intervals=intervals)
                self.assertEqual((trade.reason, round(trade.exit, 6)), expected)
                if trade.reason == 'sl':
                    self.assertEqual(trade.sl_path[-1][1], trade.exit)
        without_drops = [*intervals[:2], None, None]
        trade, _ = walked([path[:1] * 3, path], buy(tp=103.4), intervals=without_drops)
        self.assertEqual(trade.exit, 103.4)  # the second leg gets there

    def test_a_short_pays_the_spread_of_the_moment(self):
        """The bid rises to 103 and falls to 97: at the high the spread is 1 dollar, at the low 0.5."""
        path = [9980, 10300, 9700, 9980]
        for name, act, expected in (
            ('stopped at the high', sell(sl=104), ('sl', 104)),
            ('not quite', sell(sl=104.01), ('end', 100)),
            ('the target at the low', sell(tp=98), ('tp', 98)),
            ('not quite there', sell(tp=97.49), ('end', 100)),
        ):
            with self.subTest(name):
                trade, _ = walked([path[:1], path], act, spreads=(100, 50))
                self.assertEqual((trade.reason, round(trade.exit, 6)), expected)

    def test_far_into_the_file(self):
        """Hundreds of calm bars, and one in which the price drops and comes back."""
        calm, wild = [10000, 10001, 10000], [10000, 9700, 10000]
        trade, _ = walked([calm] * 700 + [wild] + [calm] * 50, buy(sl=98))
        self.assertEqual((trade.reason, trade.close_time), ('sl', MONDAY + 700 * 60))

    def test_bars_without_a_path_fall_back(self):
        path = [10000, 10100, 10000]
        _, figures = walked([path] * 5, buy())
        self.assertEqual((figures['intrabar'], figures['legged_bars'], figures['fallback_bars']), ('legs', 4, 1))
        self.assertEqual(figures['resolution']['tape_res_how'], 'median leg gap over 4 bars')
        self.assertEqual(figures['resolution']['tape_res_pts'], 100)
        figures, _ = run(series_of([(1, 1, 1, 1)] * 5), Script({}), BacktestConfig(intrabar='legs'))
        self.assertEqual((figures['intrabar'], figures['fallback_bars']), ('legs-no-data', 5))


def tape_file(folder, name, ticks, tau=4, point=0.01, **more):
    """Ticks are (second, bid, spread), in whole points."""
    minutes = sorted({second // 60 for second, *_ in ticks})
    ticks = sorted(ticks)
    starts = [sum(second // 60 < minute for second, *_ in ticks) for minute in minutes]
    columns = {
        'minute': ('q', minutes),
        'off': ('q', [*starts, len(ticks)]),
        'bid': ('i', [bid for _, bid, _ in ticks]),
        'spr': ('h', [spread for *_, spread in ticks]),
        'tau': ('d', tau),
        'point': ('d', point),
        **more,
    }
    path = Path(folder, name)
    with zipfile.ZipFile(path, 'w', zipfile.ZIP_DEFLATED) as archive:
        for name, (kind, values) in columns.items():
            shape, values = (f'({len(values)},)', values) if isinstance(values, list) else ('()', [values])
            descr = {'q': '<i8', 'i': '<i4', 'h': '<i2', 'd': '<f8'}[kind]
            header = f"{{'descr': '{descr}', 'fortran_order': False, 'shape': {shape}, }}".ljust(117) + '\n'
            data = (
                b'\x93NUMPY\x01\x00'
                + len(header).to_bytes(2, 'little')
                + header.encode()
                + array(kind, values).tobytes()
            )
            archive.writestr(name + '.npy', data)
    return str(path)


class Ticks(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name

    def backtest(self, ticks, act, start=MONDAY, engine=Script, **settings):
        """The first bar has no ticks; the second opens at 100. Its range alone would reach every level."""
        tape = TickPath.load(
            [tape_file(self.folder, 'a.npz', [(start + 60 + n, *tick) for n, tick in enumerate(ticks)])]
        )
        cfg = BacktestConfig(intrabar='ticks', tickpath=tape, **settings)
        bars = [(100, 100, 100, 100), (100, 150, 50, 100), (100, 100, 100, 100)]
        return run(series_of(bars, start), engine({0: act}), cfg)

    def test_tick_by_tick(self):
        ticks = [(10000, 20), (10150, 20), (9890, 60), (10300, 0), (9700, 20)]
        at_tick = {'stop_fill': 'tick'}
        for name, act, settings, expected in (
            ('the target comes first', buy(98, 101), {}, ('tp', 101)),
            ('the stop comes first', buy(99, 102), {}, ('sl', 99)),
            ('the stop fills at the tick behind it', buy(99, 102), at_tick, ('sl', 98.9)),
            ('the target at its level all the same', buy(98, 101), at_tick, ('tp', 101)),
            ('a stop that was beyond from the start', buy(100.5), at_tick, ('sl', 100)),
            ('a trailing stop', buy(97.5, trail=TrailSpec(1, 1)), {}, ('sl', 100.5)),
            ('a sell at the ask', sell(101.7, 99.5), {}, ('sl', 101.7)),
            ('with the spread of the later tick', sell(102.1, 99.3), {}, ('sl', 102.1)),
        ):
            with self.subTest(name):
                figures, broker = self.backtest(ticks, act, **settings)
                [trade] = broker.trades
                self.assertEqual((trade.reason, round(trade.exit, 6)), expected)
                self.assertEqual((figures['ticked_bars'], figures['fallback_bars']), (1, 2))
                self.assertEqual(figures['resolution']['tape_res_how'], 'tickpath TAU')

    def test_the_engine_manages_between_ticks(self):
        class Manager(Script):
            seen = []

            def manage_at(self, px, hi, lo, t):
                self.seen.append((px, hi, lo, t))
                if px > 102:
                    self.broker.close_all(px, t, 'managed')

        ticks = [(10000, 20), (10100, 20), (10300, 20), (10400, 20)]
        _, broker = self.backtest(ticks, buy(), engine=Manager, manage_intrabar=True)
        self.assertEqual([trade.reason for trade in broker.trades], ['managed'])
        self.assertEqual(Manager.seen, [(101, 101, 100, MONDAY + 60), (103, 103, 101, MONDAY + 60)])

    def test_stops_held_after_an_opening(self):
        """Half an hour passes between the bars."""
        ticks = [(1800 * n + k, 10000 - 100 * k, 20) for n in (1, 2, 3) for k in (0, 1, 2)]
        tape = TickPath.load([tape_file(self.folder, 'a.npz', [(MONDAY + t, *tick) for t, *tick in ticks])])
        bars = [(100, 100, 100, 100), (100, 100, 98, 98.5), (98.5, 99, 98, 98.2), (100, 100, 98, 98)]
        for held, expected in ((0, ('sl', 99)), (1, ('sl-open', 98.5)), (2, ('end', 98))):
            with self.subTest(held):
                cfg = BacktestConfig(intrabar='ticks', tickpath=tape, open_vstop=held)
                _, broker = run(series_of(bars, step=1800), Script({0: buy(99)}), cfg)
                self.assertEqual((broker.trades[0].reason, broker.trades[0].exit), expected)

    def test_tapes_in_several_files(self):
        first = [(600, 100, 2), (660, 101, 2), (661, 102, 2)]
        second = [(659, 99, 3), (720, 103, 3)]
        tape_file(self.folder, 'b.npz', second, n_raw=('q', 9))
        tape_file(self.folder, 'a.npz', first, n_raw=('q', 7))
        tape = TickPath.load(self.folder + '/*.npz')
        self.assertEqual([tape.index(t) for t in (599, 600, 719, 720, 780)], [-1, 0, 1, 2, -1])
        self.assertEqual(
            [list(map(list, tape.slice(k))) for k in range(3)],
            [[[100, 99], [2, 3]], [[101, 102], [2, 2]], [[103], [3]]],
        )
        self.assertEqual((tape.tau, tape.point, tape.n_raw), (4, 0.01, 16))

    def test_tapes_that_cannot_serve(self):
        tick = [(600, 100, 2)]
        sound = tape_file(self.folder, 'sound.npz', tick)
        coarse = tape_file(self.folder, 'coarse.npz', tick, tau=8)
        other = tape_file(self.folder, 'other.npz', tick, point=0.1)
        short = tape_file(self.folder, 'short.npz', tick, spr=('h', []))
        cut = Path(self.folder, 'cut.npz')
        cut.write_bytes(Path(sound).read_bytes()[:-9])
        for files, message in (
            ([sound, coarse], r'^mixed TAU across tickpath files: \[4\.0, 8\.0\]$'),
            ([sound, other], r'^mixed point across tickpath files: \[0\.01, 0\.1\]$'),
            ([short], 'short.npz is not a complete tick tape'),
            ([cut], 'cut.npz is not a complete tick tape'),
            (self.folder + '/*.tape', 'There is no tick tape'),
        ):
            with self.subTest(message), self.assertRaisesRegex(ValueError, message):
                TickPath.load(files)


if __name__ == '__main__':
    unittest.main()
