import unittest
from math import isnan, nan

from packed import MONDAY, minutes, packed_file, tick_data

from py_engine.series import Series, day_key, dudoru_info, from_csv_text, from_packed

DAY = 86400


def bars_of(series):
    columns = series.time, series.o, series.h, series.l, series.c, series.v, series.sp
    return [tuple(None if x != x else x for x in bar) for bar in zip(*columns)]


class TextExports(unittest.TestCase):
    def test_layouts(self):
        bar = (MONDAY + 3600, 1.5, 2.5, 0.5, 2.0, 10.0, 15.0)
        without_spread = (*bar[:6], None)
        at_midnight = (MONDAY, *bar[1:])
        for name, text, expected in (
            ('terminal', '<DATE>\t<TIME>\t<OPEN>\r\n\r\n2025.01.06\t01:00:00\t1.5\t2.5\t0.5\t2\t10\t0\t15\r\n', bar),
            ('commas, without a spread', '\ufeff2025.01.06,01:00,1.5,2.5,0.5,2,10', without_spread),
            ('one field, with dashes', 'time,open\n 2025-01-06 01:00:00 , 1.5, 2.5, 0.5, 2.0, 10, 0, 15 ', bar),
            ('days', '2025/01/06,1.5,2.5,0.5,2.0,10,0,15\r', at_midnight),
            ('not a volume in sight', '2025.01.06,01:00,1.5,2.5,0.5,2', (*bar[:5], 0.0, None)),
        ):
            with self.subTest(name):
                self.assertEqual(bars_of(from_csv_text(text, 'H1')), [expected])

    def test_bad_lines_are_skipped_and_the_rest_is_sorted_each_bar_once(self):
        good = ['2025.01.06,00:%02d,%d,%d,%d,%d,%d,0,3' % (m, m + 1, m + 1, m + 1, m + 1, m) for m in range(50)]
        bad = [
            '2025.01.06,00:50,nan,1,1,1,1,0,3',
            '2025.01.06,00:51,1,1,inf,1,1,0,3',
            '2025.01.06,00:52,1,1,1,1,nan,0,3',
            '2025.01.06,00:53,1,1,1',
            '2025.02.30,00:54,1,1,1,1,1,0,3',
            '2025.01.06,24:55,1,1,1,1,1,0,3',
            '2025.01.06,00:56,1,1,x,1,1,0,3',
            '2025.01.06,00:57,0,0,0,0,1,0,3',
            '2025.01.06,00:58,2,1,3,2,1,0,3',
            'Exported, 6 January, 2025, by, a, script',
        ]
        twice = '2025-01-06 00:07,80,80,80,80,8,0,3'
        lines = good[20:] + [line for pair in zip(bad, good) for line in pair] + [twice] + good[len(bad):20]
        series = from_csv_text('\n'.join(lines), 'M1')
        self.assertEqual(list(series.time), [MONDAY + m * 60 for m in range(50)])
        self.assertEqual(list(series.c[:10]), [1, 2, 3, 4, 5, 6, 7, 80, 9, 10])

    def test_a_text_cut_off_inside_a_price(self):
        lines = '2025.01.06\t01:00:00\t3980\t3983\t3979\t3982.42\t7\t0\t18\n2025.01.06\t01:01:00\t3980\t3983\t3979\t39'
        self.assertEqual(list(from_csv_text(lines, 'M1').c), [3982.42])

    def test_nothing_to_read(self):
        for text in ('', '<DATE>\t<TIME>\n', '2025.01.06\t01:00', '{"error": 1}', '1,2,3,4,5,6'):
            with self.subTest(text), self.assertRaisesRegex(ValueError, '^No parsable OHLCV rows found in CSV$'):
                from_csv_text(text, 'M1')

    def test_columns_in_another_order(self):
        for text in (
            'Date,Time,Close,High,Low,Open,Volume\n2025.01.06,01:00,3982,3983,3979,3980,7',
            'Time,Date,Open,High,Low,Close,Volume\n01:00,2025.01.06,3980,3983,3979,3982,7',
        ):
            with self.subTest(text):
                self.assertEqual(bars_of(from_csv_text(text, 'M1')), [(MONDAY + 3600, 3980, 3983, 3979, 3982, 7, None)])

    def test_noise_of_calculated_prices(self):
        text = '2025.01.06,01:00,3350.2900000000004,3351,3349.9999999999995,3350.3'
        self.assertEqual(bars_of(from_csv_text(text, 'M1'))[0][1:5], (3350.29, 3351, 3350, 3350.3))


class Resampling(unittest.TestCase):
    def test_buckets(self):
        series = Series(
            [MONDAY - DAY * 2 + 3540, MONDAY + 60, MONDAY + 299, MONDAY + 300],
            [1, 2, 3, 4],
            [5, 9, 6, 7],
            [1, 1, 0, 2],
            [2, 3, 5, 6],
            [0.1, 0.2, 0.7, 4],
            'M1',
            'EURUSD',
            [nan, nan, 3, 4],
        )
        slower = series.resample('M5')
        self.assertEqual((slower.tf, slower.symbol, slower.tb), ('M5', 'EURUSD', None))
        self.assertEqual(
            bars_of(slower),
            [
                (MONDAY - DAY * 2 + 3300, 1, 5, 1, 2, 0.1, None),
                (MONDAY, 2, 9, 0, 5, 0.8999999999999999, 3),
                (MONDAY + 300, 4, 7, 2, 6, 4, 4),
            ],
        )
        self.assertIs(series.resample('M5'), slower)
        self.assertIs(series.resample('M1'), series)
        with self.assertRaisesRegex(ValueError, '^cannot resample M5 -> M1$'):
            slower.resample('M1')
        self.assertEqual(len(Series([], [], [], [], [], [], 'M1').resample('H4')), 0)


class PackedFiles(unittest.TestCase):
    def test_all_versions_and_day_windows(self):
        bars = minutes(30, step=DAY // 10)
        for version in (1, 2, 3):
            for price_scale, vol_scale in ((100, 1), (0, 0)) if version == 1 else ((100, 1),):
                tb = tick_data(len(bars)) if version > 1 else None
                data = packed_file(bars, version=version, tb=tb, price_scale=price_scale, vol_scale=vol_scale)
                for days, kept in (
                    ((None, None), slice(None)),
                    ((20250107, 20250107), slice(10, 20)),
                    ((None, 20250106), slice(10)),
                    ((20250108, None), slice(20, None)),
                    ((20250109, None), slice(0, 0)),
                ):
                    with self.subTest(version=version, days=days, scale=price_scale):
                        series = from_packed(data, 'M5', None, *days)
                        self.assertEqual(bars_of(series), bars[kept])
                        self.assertEqual(bars_of(from_packed(data).window(*days)), bars[kept])
                        self.assertEqual((series.tf, series.symbol), ('M5', 'EURUSD'))
                        if tb:
                            self.assertEqual(list(series.tb.t_hi), tb.t_hi[kept])
                            rows = [series.tb.row(i) for i in range(len(series))]
                            self.assertEqual(rows, [tb.row(i) for i in range(30)[kept]])

    def test_missing_spreads(self):
        bars = [(*bar[:6], -32768 if i else 4) for i, bar in enumerate(minutes(2))]
        self.assertEqual(from_packed(packed_file(bars)).sp[0], 4)
        self.assertTrue(isnan(from_packed(packed_file(bars)).sp[1]))
        self.assertTrue(isnan(from_packed(packed_file([bar[:6] for bar in bars])).sp[0]))

    def test_what_the_header_tells(self):
        info = dudoru_info(bytearray(packed_file(minutes(3), version=2, tb=tick_data(3))))
        self.assertEqual(info['t_last'], MONDAY + 120)
        self.assertEqual((info['n'], info['tickbar'], info['intervals'], info['tf']), (3, True, True, 'M1'))
        self.assertEqual(dudoru_info(packed_file([], t0=5))['t_last'], 5)
        self.assertEqual(len(from_packed(packed_file([]))), 0)

    def test_files_that_end_early_or_late(self):
        for version in (1, 2, 3):
            data = packed_file(minutes(3), version=version, tb=tick_data(3))
            for length in range(len(data)):
                message = 'not an DUDORU file' if length < 64 else 'cut off'
                with self.subTest(version=version, length=length), self.assertRaisesRegex(ValueError, message):
                    from_packed(data[:length])
        with self.assertRaisesRegex(ValueError, '^DUDORU v3: 1 trailing bytes after the LAZY TICKBAR block$'):
            from_packed(data + b'\0')
        with self.assertRaisesRegex(ValueError, '^DUDORU v2: 2 trailing bytes after the TICKBAR block$'):
            from_packed(packed_file([], version=2, tb=tick_data(0)) + b'\0\0')
        self.assertEqual(len(from_packed(packed_file(minutes(3)) + b'\0')), 3)

    def test_damaged_files(self):
        bars, tb = minutes(3), tick_data(3)
        for message, version, header in (
            ('not an DUDORU file', 1, {'magic': b'PK\3\4'}),
            ('DUDORU version 4 not supported', 1, {'version': 4}),
            ('DUDORU flags bit3 (LAZY TICKBAR) requires version 3', 2, {'flags': 10}),
            ('DUDORU version 3 needs bit3 and must not carry bits 1/2', 3, {'flags': 11}),
            ('DUDORU flags bit1 (TICKBAR) requires version 2', 1, {'flags': 3}),
            ('DUDORU version 2 without its TICKBAR flag', 2, {'flags': 4}),
            ('DUDORU flags bit2 (INTERVALS) requires bit1', 1, {'flags': 4}),
            ('TICKBAR block on a raw-float64 price file — the writer never', 2, {'price_scale': 0}),
            ('LAZY TICKBAR block on a raw-float64 price file', 3, {'price_scale': 0}),
            ('The price file is damaged: its header', 1, {'n': -1}),
            ('The price file is damaged: its header', 1, {'t0': 2**60}),
            ('The price file is damaged: its header', 1, {'symbol': b'\xff'}),
            ('The price file is cut off', 1, {'n': 2**60}),
        ):
            with self.subTest(message), self.assertRaises(ValueError) as raised:
                from_packed(packed_file(bars, version=version, tb=tb, header=header))
            self.assertTrue(str(raised.exception).startswith(message), raised.exception)
        for name, damaged, scale in (('order', bars[::-1], 100), ('price', [(MONDAY, 1, nan, 1, 1, 1)], 0)):
            with self.subTest(name), self.assertRaisesRegex(ValueError, 'is damaged'):
                from_packed(packed_file(damaged, price_scale=scale))


class Days(unittest.TestCase):
    def test_day_key(self):
        self.assertEqual(day_key(0), 19700101)
        self.assertEqual(day_key([DAY - 1, DAY, MONDAY - 1]), [19700101, 19700102, 20250105])
