import unittest
from unittest.mock import patch

from market import walk
from packed import MONDAY

from py_engine.series import Series, from_csv_text

STEP, HOUR, DAY = 900, 3600, 86400
REFUSED = 'several timeframes'


def quarters(count, opens=0, closes=DAY):
    """M15 bars of a market that is open between these seconds of each day."""
    times = [t for t in range(MONDAY, MONDAY + 100 * DAY, STEP) if opens <= t % DAY < closes]
    return Series(times[:count], *walk(count), 'M15')


def lines(series, shift=0):
    bars = zip(series.time, series.o, series.h, series.l, series.c, series.v)
    return ['%d,%.2f,%.2f,%.2f,%.2f,%d' % (t, *(price + shift for price in prices), v) for t, *prices, v in bars]


def read(*exports):
    return lines(from_csv_text('\n'.join(line for export in exports for line in export), 'M15'))


def each_time_once(export):
    """As a program removes duplicates: the last line stays."""
    return sorted({line.split(',')[0]: line for line in export}.values())


class JoinedExports(unittest.TestCase):
    def test_several_timeframes_are_refused_however_they_were_joined(self):
        for market, short in (
            ('never closed', quarters(1500)),
            ('closed for an hour', quarters(1500, opens=HOUR)),
            ('open for a few hours', quarters(600, opens=16 * HOUR + 1800, closes=23 * HOUR)),
        ):
            for tf in ('M30', 'H1', 'H4', 'D1'):
                one, other = lines(short), lines(short.resample(tf))
                for way, exports in {
                    'the longer one last': (one, other),
                    'the longer one first': (other, one),
                    'newest first': (one[::-1], other[::-1]),
                    'a part of it': (one, other[len(other) // 4 :]),
                    'sorted': (sorted(one + other),),
                    'sorted, each time once': (each_time_once(one + other),),
                }.items():
                    with self.subTest(way, market=market, tf=tf), self.assertRaisesRegex(ValueError, REFUSED):
                        read(*exports)

    def test_a_few_hours_of_minutes(self):
        minutes = Series(range(MONDAY, MONDAY + 5 * HOUR, 60), *walk(300), 'M1')
        with self.assertRaisesRegex(ValueError, REFUSED):
            read(sorted(lines(minutes) + lines(minutes.resample('M5'))))

    @patch('py_engine.joined_exports.MANY_BARS', 1000)
    def test_of_many_bars_some_are_looked_at(self):
        short = quarters(3000)
        for tf in ('M30', 'H4'):
            with self.subTest(tf), self.assertRaisesRegex(ValueError, REFUSED):
                read(sorted(lines(short) + lines(short.resample(tf))))

    def test_a_long_bar_that_is_left_over_each_midnight(self):
        short = quarters(1500, opens=HOUR)
        with self.assertRaisesRegex(ValueError, REFUSED):
            read(each_time_once(lines(short.resample('H4')) + lines(short)))

    def test_several_timeframes_of_different_brokers(self):
        short = quarters(1500)
        for shift in (0.07, 5):
            with self.subTest(shift), self.assertRaisesRegex(ValueError, REFUSED):
                read(lines(short), lines(short.resample('H1'), shift))

    def test_one_timeframe_is_read_however_it_was_joined(self):
        series = quarters(2000, opens=HOUR)
        whole, days = lines(series), lines(series.resample('D1'))
        quiet = [line for i, line in enumerate(whole) if i * i % 11 < 4]
        unfinished = whole[599].split(',')[0] + ',1,1,1,1,1'
        for way, exports, expected in (
            ('overlapping', (whole[:600], whole[300:]), whole),
            ('the newer one first', (whole[300:], whole[:600]), whole),
            ('a bar that was not over', (whole[:599], [unfinished], whole[599:]), whole),
            ('newest first', (whole[::-1],), whole),
            ('with holes', (whole[:200], whole[500:700], whole[100:300]), whole[:300] + whole[500:700]),
            ('the last bar of each export twice', [whole[i : i + 93] for i in range(0, 2000, 92)], whole),
            ('the same of a quiet market', [quiet[i : i + 10] for i in range(0, len(quiet), 9)], quiet),
            ('early history in days', (days[:10], whole[920:]), days[:10] + whole[920:]),
        ):
            with self.subTest(way):
                self.assertEqual(read(*exports), expected)

    def test_gaps_that_were_filled_with_copies_of_the_bar_before(self):
        bars = dict(line.split(',', 1) for line in lines(quarters(1000, opens=8 * HOUR, closes=17 * HOUR)))
        filled, last = [], ''
        for time in range(MONDAY + 8 * HOUR, MONDAY + 20 * DAY, STEP):
            last = bars.get(str(time), last)
            filled.append(f'{time},{last}')
        self.assertEqual(read(filled), filled)

    def test_last_prices_that_jump_between_bid_and_ask(self):
        """Many bars hold the next ones and close with them, by chance."""
        *_, volumes = walk(20_000)
        for spread in (1, 10):
            prices = [12_000 + i // 100 + spread * (volume % 2) for i, volume in enumerate(volumes)]
            bars = enumerate(zip(prices, prices[1:], prices[2:], prices[3:]))
            text = ['%d,%d,%d,%d,%d' % (MONDAY + STEP * i, p[0], max(p), min(p), p[3]) for i, p in bars]
            with self.subTest(spread):
                self.assertEqual(len(read(text)), len(text))
