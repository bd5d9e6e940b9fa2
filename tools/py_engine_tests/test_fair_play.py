import sys
import unittest

from fair_play import CONTENDERS, earnings, errors_above_zero, lost_when_the_file_ends

IN_THE_PAGE = sys.platform == 'emscripten'
OWN = [name for name, contender in CONTENDERS.items() if name == contender.engine]


class FairPlay(unittest.TestCase):
    def test_nothing_is_earned_where_nothing_can_be_earned(self):
        """One walk finds gross faults. `npm run bench -- fair_play` takes sixteen, and varies the settings."""
        for name in OWN:
            with self.subTest(name):
                earned = earnings(name, 1)
                self.assertGreater(len(earned), 50)
                self.assertLess(errors_above_zero(earned), 4)

    def test_no_trade_needs_what_comes_later(self):
        for name in OWN:
            with self.subTest(name):
                lost, found = lost_when_the_file_ends(CONTENDERS[name], 3 if IN_THE_PAGE else 10)
                self.assertEqual(lost, [])
                self.assertGreater(found, 10)


if __name__ == '__main__':
    unittest.main()
