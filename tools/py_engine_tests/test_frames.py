import unittest
from bisect import bisect_right
from itertools import product

from market import walk
from packed import MONDAY

from py_engine.engines import ENGINE_VERSIONS
from py_engine.engines.frames import breaks_out, frame
from py_engine.engines.params import check_settings
from py_engine.engines.pf import run_portfolio
from py_engine.series import TF_MINUTES, Series

GAPS = {7: 3, 8: 240, 100: 61, 1100: 2880}  # minutes without prices before a minute


def minutes(count):
    times, t = [], MONDAY + 120
    for i in range(count):
        t += 60 * GAPS.get(i, 0)
        times.append(t)
        t += 60
    return Series(times, *walk(count), 'M1')


class Frames(unittest.TestCase):
    def test_which_bars_a_moment_knows(self):
        whole = minutes(5000)
        part = whole.window(20250107)
        for base, tf in product((whole, part), ('M1', 'M5', 'M15', 'H1', 'H4', 'D1')):
            with self.subTest(tf, bars=len(base)):
                found, length = frame(base, tf), TF_MINUTES[tf] * 60
                starts = found.series.time
                self.assertEqual(list(found.forming), [bisect_right(starts, t) - 1 for t in base.time])
                closed = [bisect_right(starts, t + 60 - length) - 1 for t in base.time]
                self.assertEqual(list(found.closed), closed)
                self.assertEqual([found.closed_by(t + 60) for t in base.time], closed)
        self.assertIs(frame(part, 'M5'), frame(part, 'M5'))

    def test_breaking_out_of_a_range(self):
        heights = [1, 1, 1, 1, 2, 2, 2, 0, 0, 0, 0, 0, 0, 1]
        flat = [100] * len(heights)
        series = Series(range(len(heights)), flat, [100 + x for x in heights], flat, flat, flat, 'M1')
        for bars, ratio, expected in ((2, 1, '11101100000000'), (1, 1.9, '11101100000000'), (2, 2, '11100000000000')):
            with self.subTest(bars=bars, ratio=ratio):
                self.assertEqual(''.join(map(str, breaks_out(series, bars, ratio))), expected)


class Settings(unittest.TestCase):
    def test_all_faults_are_named_at_once(self):
        defaults = {'a': 1, 'b': True, 'c': 0.5, 'd': {'M5': 1, 'H1': 2}, 'e': {'M5': []}, 'f': ''}
        check_settings({**defaults, 'b': 0, 'd': {'M5': 3}, 'e': None, 'more': ''}, defaults, above_zero=['a'])
        check_settings({**defaults, 'a': ''}, defaults, free=['a'])
        message = '^These settings need a number: c, d.H1. These settings must be above 0: a.$'
        with self.assertRaisesRegex(ValueError, message):
            check_settings({**defaults, 'a': 0, 'c': '', 'd': {'M5': 1, 'H1': None}}, defaults, above_zero=['a', 'c'])

    def test_a_slip_in_a_name_is_told(self):
        params = {'BuySl_Width': 30}
        about = [ENGINE_VERSIONS[name](params).META for name in ('v3', 'v4', 'v5')]
        for meta in (*about, run_portfolio(minutes(1), 'v7', params)['engine_meta']):
            text = 'The engine has no such params, so these changed nothing: BuySl_Width'
            self.assertEqual(meta['warning'], text)


if __name__ == '__main__':
    unittest.main()
