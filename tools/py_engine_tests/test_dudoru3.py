import unittest

from packed import minutes, packed_file, tick_data

from py_engine.dudoru3 import build_lazy_block, parse_lazy_block
from py_engine.series import TickBar, from_packed


class LazyTickData(unittest.TestCase):
    def lazy(self, tb, cache_blocks=64, **how):
        return parse_lazy_block(build_lazy_block(tb, **how), len(tb), tb.scale, 0, cache_blocks)[0]

    def test_large_intervals_and_a_short_last_block(self):
        tb = tick_data(600)
        tb.iv_drop = [(254, 255, 256, 65535, 0, i % 400, 1) for i in range(600)]
        lazy = self.lazy(tb)
        self.assertEqual([lazy.row(i) for i in range(600)], [tb.row(i) for i in range(600)])
        self.assertEqual(lazy.sample_paths([599, 3]), [tb.path[599], tb.path[3]])

    def test_kinds_of_intervals(self):
        for mode, rows in ((0, 0), (1, 2), (2, 4)):
            with self.subTest(mode):
                lazy = self.lazy(tick_data(5), iv_mode=mode)
                self.assertEqual(lazy.has_iv, mode > 0)
                self.assertEqual([row is not None for row in lazy.row(4)[1:]], [i < rows for i in range(4)])
        self.assertEqual(self.lazy(tick_data(5, intervals=False)).iv_mode, 0)

    def test_stretches_share_the_file(self):
        tb = tick_data(600)
        view = self.lazy(tb).take([250 <= i < 300 for i in range(600)]).take([i >= 5 for i in range(50)])
        self.assertEqual((len(view), view.row(0), view.row(44)), (45, tb.row(255), tb.row(299)))
        self.assertEqual(len(view.take([False] * 45)), 0)
        with self.assertRaisesRegex(ValueError, '^LazyTickBar.take needs a contiguous window$'):
            view.take([i != 7 for i in range(45)])
        with_holes = tb.take([i % 2 for i in range(600)])
        self.assertEqual((len(with_holes), with_holes.row(1)), (300, tb.row(3)))

    def test_the_block_decoded_first_leaves_the_cache_first(self):
        lazy = self.lazy(tick_data(40), 2, B=10)
        decoded = []
        decode = lazy._decode
        lazy._decode = lambda number: decoded.append(number) or decode(number)
        for bar in (0, 10, 5, 20, 15, 0):
            lazy.row(bar)
        self.assertEqual(decoded, [0, 1, 2, 0])

    def test_damage_shows_when_the_bar_is_needed(self):
        data = bytearray(packed_file(minutes(300), version=3, tb=tick_data(300)))
        data[-20] ^= 1
        series = from_packed(data)
        series.tb.row(0)
        with self.assertRaisesRegex(ValueError, 'tick paths of some bars cannot be read'):
            series.tb.row(299)

    def test_the_encoder_checks_itself(self):
        class Fickle(list):
            """Gives other values when it is read again."""

            def __getitem__(self, which):
                return super().__getitem__(which) if isinstance(which, slice) else [0] * 8

        tb = tick_data(3)
        tb = TickBar(tb.t_hi, tb.t_lo, tb.sp_hi, tb.sp_lo, tb.sp_max, Fickle(tb.path), 100)
        with self.assertRaisesRegex(ValueError, '^path mismatch at bar 0$'):
            build_lazy_block(tb)
