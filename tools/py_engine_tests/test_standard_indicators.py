import unittest

from market import walk

from py_engine.indicators import IND_REGISTRY, _price, compute_all, sma

# At the last of 600 bars, as a terminal computes it; the first bar with a value; the value in a flat market at 4000.1.
LINES = {
    'MACD main': (-1.375347, 25, 0),
    'MACD signal': (-1.054483, 33, 0),
    'STOCH main': (22.051774, 6, 50),
    'STOCH signal': (34.085211, 8, 50),
    'RSI main': (35.295710, 14, 100),
    'ADX main': (31.054360, 27, 0),
    'ADX plus_di': (9.752159, 14, 0),
    'ADX minus_di': (26.445505, 14, 0),
    'CCI main': (-129.706258, 13, 0),
    'SMA main': (1977.28, 13, 4000.1),
    'EMA main': (1977.170478, 13, 4000.1),
    'WMA main': (1976.644667, 13, 4000.1),
    'DEMA main': (1976.041278, 38, 4000.1),
    'TEMA main': (1975.447543, 57, 4000.1),
    'KAMA main': (1978.228563, 10, 4000.1),
    'SAR main': (1979.500726, 1, 4000.1),
    'ALLIGATOR jaw': (1980.169939, 20, 4000.1),
    'ALLIGATOR teeth': (1978.785824, 12, 4000.1),
    'ALLIGATOR lips': (1977.648232, 7, 4000.1),
    'ICHIMOKU tenkan': (1977.08, 8, 4000.1),
    'ICHIMOKU kijun': (1979.02, 25, 4000.1),
    'ICHIMOKU senkou_a': (1978.05, 25, 4000.1),
    'ICHIMOKU senkou_b': (1980.975, 51, 4000.1),
    'ICHIMOKU chikou': (1974.34, 0, 4000.1),
    'WPR main': (-96.992481, 13, 0),
    'MOMENTUM main': (99.721696, 14, 100),
    'AO main': (-2.492765, 33, 0),
    'RVI main': (-0.129565, 12, 0),
    'RVI signal': (-0.125848, 15, 0),
    'DEMARKER main': (0.203347, 14, 0),
    'BOLL base': (1978.466, 19, 4000.1),
    'BOLL upper': (1982.965944, 19, 4000.1),
    'BOLL lower': (1973.966056, 19, 4000.1),
    'ATR main': (2.14, 14, 0),
    'ENVELOPES upper': (1980.444466, 19, 4004.1001),
    'ENVELOPES lower': (1976.487534, 19, 3996.0999),
    'OBV main': (496, 0, 7),
    'STDDEV main': (2.249972, 19, 0),
}


class StandardIndicators(unittest.TestCase):
    def lines(self, *market):
        values = compute_all(*market)
        return {name + ' ' + buffer: values[name][buffer] for _, name, buffers, _ in IND_REGISTRY for buffer in buffers}

    def test_all_lines(self):
        moving, flat = self.lines(*walk(600)), self.lines(*[[4000.1] * 100] * 4, [7.0] * 100)
        self.assertEqual(list(moving), list(LINES))
        for name, (last, first, when_flat) in LINES.items():
            with self.subTest(name):
                self.assertAlmostEqual(moving[name][-1], last, 5)
                self.assertEqual([i for i, v in enumerate(moving[name]) if v != v], list(range(first)))
                # Up to the last digit: the smallest error would pass for a signal.
                self.assertEqual({round(v, 9) if 'ENV' in name else v for v in flat[name][first:]}, {when_flat})

    def test_few_bars(self):
        for count in (*range(4), 14, 15):
            for name, line in self.lines(*walk(count)).items():
                with self.subTest(name, count=count):
                    first = LINES[name][1] if name != 'SAR main' or count > 2 else count
                    self.assertEqual([v == v for v in line], [i >= first for i in range(count)])

    def test_after_a_sudden_stop(self):
        """Windows that hold only flat bars know nothing of the move before."""
        market = [column + [column[-1]] * 60 for column in walk(300)]
        close = market[3][-1]
        for column in market[:3]:
            column[300:] = [close] * 60
        lines = self.lines(*market)
        for name in (
            'STOCH main',
            'CCI main',
            'WPR main',
            'AO main',
            'RVI main',
            'DEMARKER main',
            'ATR main',
            'STDDEV main',
        ):
            with self.subTest(name):
                self.assertEqual(lines[name][-1], LINES[name][2])


class Rules(unittest.TestCase):
    def test_averages_begin_where_their_input_does_and_recover_from_gaps(self):
        nan = float('nan')
        values = sma([nan, nan, 1, 2, nan, 4, 6, 8], 2)
        self.assertEqual([v if v == v else None for v in values], [None, None, None, 1.5, None, None, 5, 7])

    def test_applied_prices(self):
        prices = [1.0], [8.0], [2.0], [5.0]
        selectors = 'open', 'high', 'low', 'close', 'median', 'typical', 'weighted'
        self.assertEqual([_price(*prices, name)[0] for name in selectors], [1, 8, 2, 5, 5, 5, 5])
        with self.assertRaises(ValueError):
            _price(*prices, 'PRICE_CLOSE')
