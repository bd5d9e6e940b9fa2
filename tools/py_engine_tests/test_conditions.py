import os
import unittest
from pathlib import Path
from tempfile import TemporaryDirectory
from unittest.mock import patch

from market import walk

from py_engine import indicators as of
from py_engine.engines.custom.indicators import COMP2BUF, IND_PARAM_DEFAULTS, INDICATORS, settings_of
from py_engine.engines.custom.rows import Conditions, MissingValue
from py_engine.engines.custom.timeframes import Timeframes
from py_engine.series import Series

MONDAY = 1_704_067_200
SETTINGS = {**IND_PARAM_DEFAULTS, 'sma': {'period': 1, 'shift': 0, 'price': 'PRICE_CLOSE'}, 'ema': {'period': 2}}


def row(**fields):
    """The average of one bar is its close."""
    return {'timeframe': 'M5', 'indicator': 'SMA', 'component': 'Value', 'compareValue': '0', 'logic': 'AND'} | fields


def bars_at(closes, tf='M5', minutes=5):
    """Each bar opens at the close before it."""
    opens = closes[:1] + closes[:-1]
    time = [MONDAY + 60 * minutes * i for i in range(len(closes))]
    highs, lows = map(max, opens, closes), map(min, opens, closes)
    return Series(time, opens, list(highs), list(lows), closes, [1] * len(closes), tf)


def conditions(series, lists, timeframes=('M5', 'M15', 'M30', 'H1'), warn=None):
    return Conditions(Timeframes(series, set(timeframes)), lists, SETTINGS, 0.01, warn)


CLOSES = [100, 102, 104, 103, 103, 99, 97, 101, 106, 100]

# What only stored configurations and other engines ask for; the rest is compared with the Expert Advisor.
CASES = {
    'not equal': (row(operator='!=', compareValue='103'), [0, 1, 2, 5, 6, 7, 8, 9]),
    'the bar itself': (row(operator='==', compareType='previous', compareValue='0'), range(10)),
    'never a later bar': (row(operator='==', compareType='previous', compareValue='-1'), range(10)),
    'a figure as a number': (row(compareValue=103), [2, 8]),
    'an unreadable figure is 0': (row(compareValue='x'), range(10)),
    'an unknown operator': (row(operator='~'), []),
    'another indicator': (row(compareType='xind', compareIndicator='EMA', compareComponent='Value'), [1, 2, 7, 8]),
    'a candle against an indicator': (
        row(indicator='Candle', component='Open', compareType='xind', compareIndicator='SMA', compareComponent='Value'),
        [3, 5, 6, 9],
    ),
    'above half of the last three': (row(compareType='pctile', compareValue='50', pctLookback='3'), [1, 2, 7, 8]),
    'crosses below half of the last three': (
        row(operator='crosses_below', compareType='pctile', compareValue='50', pctLookback='3'),
        [5, 9],
    ),
    'a candle has no percentiles': (row(indicator='Candle', component='Close', compareType='pctile'), []),
    'half of the hour has passed': (
        row(indicator='Candle', component='Candle Position', timeframe='H1', operator='==', compareValue='50'),
        [4],
    ),
}


class Rows(unittest.TestCase):
    def held(self, records, closes=CLOSES):
        """On which bars, 0 being the first after a bar that lets crosses and averages begin."""
        series = bars_at([100.0, *map(float, closes)])
        judge = conditions(series, {'buyEntry': records})
        found = []
        for i in range(len(closes)):
            try:
                found += [i] * judge.fires(records, series.time[i + 1] + 300, True)
            except MissingValue:
                found.append('?')
        return found

    def test_comparisons(self):
        for name, (record, bars) in CASES.items():
            with self.subTest(name):
                self.assertEqual(self.held([record]), list(bars))


    def test_a_row_sees_closed_bars_only(self):
        """M1 bars; the half-hour that began at 00:00 closes at 100, the next one at 200."""
        series = bars_at([100.0] * 30 + [200.0] * 30, 'M1', 1)
        judge = conditions(series, {})
        at = {
            minute: judge.value('M30', 'Candle', 'Close', MONDAY + 60 * minute) for minute in (30, 45, 59, 60)
        }
        self.assertEqual(at, {30: 100, 45: 100, 59: 100, 60: 200})
        with self.assertRaises(MissingValue):
            judge.value('M30', 'Candle', 'Close', MONDAY + 60 * 29)


class Lists(unittest.TestCase):
    """The last M5 bar closes at 110, the last M15 bar at 100, and each row compares the close with a figure."""

    def records(self, text):
        """"0 AND, 105 OR M5 M15" are two rows, the second on two timeframes."""
        found = []
        for place, part in enumerate(text.split(', ') if text else []):
            figure, logic, *timeframes = part.split()
            found += [row(timeframe=tf, compareValue=figure, logic=logic, row=place) for tf in timeframes or ['M5']]
        return found

    def test_joined(self):
        series = bars_at([100.0] * 6 + [110.0])
        judge = conditions(series, {})
        cases = {
            '0 AND, 200 AND': False,
            '0 NONE, 200 NONE': False,
            '200 OR, 0 AND': True,
            '0 OR, 200 AND, 0 AND': True,
            '200 AND, 0 OR, 200 AND, 0 OR': False,
            '0 AND, 105 OR M5 M15': True,
            '0 AND, 105 AND M5 M15': False,
            '200 AND, 105 OR M5 M15': False,
            '200 AND, 0 OR M5 M15': False,
            '200 AND, 0 OR M5, 0 OR M15': True,
        }
        for text, expected in cases.items():
            with self.subTest(text):
                self.assertIs(judge.fires(self.records(text), series.time[6] + 300, True), expected)
        for is_entry in (True, False):
            self.assertIs(judge.fires([], series.time[6] + 300, is_entry), is_entry)

    def test_a_list_may_change(self):
        series = bars_at([100.0] * 6 + [110.0])
        records, now = self.records('0 AND'), series.time[6] + 300
        judge = conditions(series, {'buyEntry': records})
        self.assertTrue(judge.fires(records, now, True))
        records.append(row(compareValue='200'))
        self.assertFalse(judge.fires(records, now, True))
        records[1]['compareValue'] = '0'
        self.assertTrue(judge.fires(records, now, True))

    def test_missing_values(self):
        """A standard row keeps the whole list waiting, an advanced one is just not true."""
        series = bars_at([100.0] * 10)
        judge, now = conditions(series, {}), series.time[9] + 300
        late = {'indicator': 'RSI', 'compareValue': '0'}
        for fields in (late, {'indicator': 'Candle', 'component': 'Nose'}, {'timeframe': 'M1'}):
            with self.subTest(fields), self.assertRaises(MissingValue):
                judge.fires([row(logic='OR'), row(**fields)], now, True)
        for kind in ('extreme', 'delta', 'transition'):
            with self.subTest(kind):
                self.assertTrue(judge.fires([row(logic='OR'), row(**late, advType=kind)], now, True))
                self.assertFalse(judge.fires([row(**late, advType=kind, advOp='!=')], now, True))

    def test_refused(self):
        cases = {
            'BUY Entry Conditions, "SMA Value on M7": there is no timeframe "M7".': ('buyEntry', {'timeframe': 'M7'}),
            'SELL Hedge Exit Conditions, "SMA Value on M5": there is no timeframe "X".': (
                'sellHedgeExit',
                {'compareType': 'timeframe', 'compareTimeframe': 'X'},
            ),
            'SELL Exit Conditions, "Sma Value on M5": there is no indicator "Sma".': ('sellExit', {'indicator': 'Sma'}),
            'BUY Exit Conditions, "SMA Value on M5": there is no indicator "".': (
                'buyExit',
                {'compareType': 'xind', 'compareIndicator': ''},
            ),
        }
        for message, (name, fields) in cases.items():
            with self.subTest(message), self.assertRaises(ValueError) as caught:
                conditions(bars_at([100.0] * 9), {name: [row(**fields)]})
            self.assertEqual(str(caught.exception), message)

    def test_a_transition_that_cannot_be(self):
        warnings = []
        record = row(timeframe='M1', advType='transition')
        conditions(bars_at([100.0] * 9), {'buyEntry': [record, row(advType='transition')]}, warn=warnings.append)
        self.assertEqual(
            warnings,
            [
                'a transition row references an unavailable indicator or timeframe (SMA Value M1)'
                ' - it can never fire in the Lab.'
            ],
        )


class History(unittest.TestCase):
    """Two days of minutes, of which the run has the second one."""

    def setUp(self):
        folder = TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = Path(folder.name)
        self.bars = [(MONDAY + 60 * i, *bar) for i, bar in enumerate(zip(*walk(2880)))]
        self.run = Series(*zip(*self.bars[1440:]), 'M1')

    def write(self, name, bars):
        """As the terminal exports them."""
        lines = [f'2024.01.0{1 + (t - MONDAY) // 86400} {t // 3600 % 24:02}:{t // 60 % 60:02},' for t, *_ in bars]
        text = ''.join(line + ','.join(map(str, bar)) + '\n' for line, (_, *bar) in zip(lines, bars))
        (self.folder / name).write_text(text)
        return str(self.folder / name)

    def first_rsi(self, paths, days):
        """On H1, one minute after midnight; and how many bars it could look back on."""
        environment = {'QVGP_WARMUP_PACKS': os.pathsep.join(paths), 'QVGP_WARMUP_DAYS': days}
        with patch.dict(os.environ, environment):
            timeframes = Timeframes(self.run, {'H1'})
        try:
            value = Conditions(timeframes, {}, SETTINGS, 0.01, None).value('H1', 'RSI', 'Value', self.run.time[0] + 3600)
        except MissingValue:
            value = None
        return value, timeframes.history['H1']

    def test_indicators_begin_warm(self):
        whole = Series(*zip(*self.bars), 'M1').resample('H1')
        expected = of.rsi(whole.c)[24]
        evening, day = self.write('evening.csv', self.bars[720:2000]), self.write('day.csv', self.bars[:720])
        nothing = str(self.folder / 'nothing.csv')
        self.assertEqual(self.first_rsi([evening, nothing, '', day], '3'), (expected, 24))
        self.assertEqual(self.first_rsi([evening], '3')[1], 12)
        for paths, days in (([evening], ''), ([evening], '0'), ([], '3'), ([nothing], '3')):
            self.assertEqual(self.first_rsi(paths, days), (None, 0))


class Indicators(unittest.TestCase):
    def test_every_line_has_a_label(self):
        """And every label an indicator."""
        lines = {line for _, lines, *_ in INDICATORS.values() for line in lines.split()}
        self.assertEqual(lines, set(COMP2BUF.values()))

    def test_a_shift_can_be_0_and_a_period_cannot(self):
        given = {'alligator': {'jawPeriod': 0, 'jawShift': 0, 'teethShift': ''}}
        self.assertEqual(settings_of('Alligator', given), (13, 0, 8, 5, 5, 3))

    def test_lines_in_their_order(self):
        """Where the library returns them in another order than the table has them, or something else than is wanted."""
        o, h, l, c, v = walk(400)
        series = Series([MONDAY + 1800 * i for i in range(400)], o, h, l, c, v, 'M30')
        judge, now = conditions(series, {}, ['M30']), MONDAY + 1800 * 400
        upper, middle, lower = of.keltner(h, l, c, atr_kind='w2')
        ha_open, ha_close = of.heiken_ashi(o, h, l, c)
        main, signal = of.kst(c)
        days, atr = of.day_levels(series.time, o, h, l, c), of.atr(h, l, c)
        cases = {
            'Keltner KUpper': upper[-1],
            'Keltner KMiddle': middle[-1],
            'Keltner KLower': lower[-1],
            'Keltner Anything': middle[-1],
            'HeikenAshi HAOpen': ha_open[-1],
            'HeikenAshi HAClose': ha_close[-1],
            'KST KSTDiff': main[-1] - signal[-1],
            'DayLevels PrevRangePos': days['prev_range_pos'][-1],
            'DayLevels Round50ATR': days['round50'][-1],
            'LinReg LRSlopeATR': of.linreg(c, 20, atr)[0][-1],
            'DPO DPO': of.dpo(c, 20, atr)[-1],
            'Choppiness Chop28': of.choppiness(h, l, c, 28)[-1],
            'EfficiencyRatio ER20': of.efficiency_ratio(c, 20)[-1],
        }
        for name, value in cases.items():
            with self.subTest(name):
                self.assertEqual(judge.value('M30', *name.split(), now), value)
