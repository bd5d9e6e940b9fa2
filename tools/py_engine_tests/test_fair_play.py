import json
import sys
import unittest

from fair_play import A_THIRD, CONTENDERS, earnings, errors_above_zero, fills, finished, lost_when_the_file_ends, prices
from packed import packed_file

from py_engine.harness import js_call_kw_async

IN_THE_PAGE = sys.platform == 'emscripten'
OWN = [name for name, contender in CONTENDERS.items() if name == contender.engine]
A_FIFTH = 1 / 5  # of a walk: each engine trades there, and little more is needed where no figure is judged

# The page's runtime is several times slower, and its rules are the same.
on_the_computer = unittest.skipIf(IN_THE_PAGE, "takes long, and runs in the computer's own Python")


class FairPlay(unittest.TestCase):
    def test_nothing_is_earned_where_nothing_can_be_earned(self):
        """One walk finds gross faults. `npm run bench -- fair_play` takes sixteen, and varies the settings."""
        for name in OWN:
            with self.subTest(name):
                earned = earnings(name, 1, A_THIRD if IN_THE_PAGE else 1)
                self.assertGreater(len(earned), 20 if IN_THE_PAGE else 50)
                self.assertLess(errors_above_zero(earned), 4)

    @on_the_computer
    def test_no_trade_needs_what_comes_later(self):
        for name in OWN:
            with self.subTest(name):
                lost, found = lost_when_the_file_ends(CONTENDERS[name])
                self.assertEqual(lost, [])
                self.assertGreater(found, 10)

    @on_the_computer
    def test_the_same_run_has_the_same_result(self):
        """Whatever ran before, over the same prices or others."""
        series = {name: prices(2, CONTENDERS[name], A_FIFTH)[0] for name in OWN}
        first = {name: fills(CONTENDERS[name], series[name]) for name in OWN}
        self.assertTrue(all(first.values()))
        again = {name: fills(CONTENDERS[name], series[name]) for name in reversed(OWN)}
        self.assertEqual(first, again)
        untouched = {name: series[name].window(0) for name in OWN}  # nothing was computed from these yet
        self.assertEqual(first, {name: fills(CONTENDERS[name], untouched[name]) for name in OWN})

    @on_the_computer
    def test_runs_on_a_tick_tape(self):
        """As the tick runner starts them. No result holds what JSON cannot say."""
        for name in OWN:
            contender = CONTENDERS[name]
            series, tape = prices(2, contender, A_FIFTH)
            bars = list(zip(series.time, series.o, series.h, series.l, series.c, series.v))
            for inside in (False, True):
                with self.subTest(name, manage_intrabar=inside):
                    cfg = {'intrabar': 'ticks', 'tickpath': tape, 'manage_intrabar': inside, 'use_bar_spread': False}
                    request = {'csv_text': packed_file(bars), 'tf': 'M1', 'engine': name, 'cfg_kw': cfg}
                    run = js_call_kw_async('run_backtest_async', {**request, 'params': contender.params}, None)
                    result = json.loads(finished(run), parse_constant=self.fail)
                    self.assertGreaterEqual(result['ticked_bars'], len(series))  # of each book
                    self.assertEqual(result['trades'], len(result['trades_list']))
                    self.assertGreater(result['trades'], 0)


if __name__ == '__main__':
    unittest.main()
