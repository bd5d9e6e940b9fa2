import unittest
from datetime import datetime, timezone

from market import walk

from py_engine.engines.custom.compartment_rows import FIELDS, READS
from py_engine.engines.custom.rows import Conditions
from py_engine.engines.custom.timeframes import Timeframes
from py_engine.gates import in_rollguard, rollguard_ok
from py_engine.series import Series
from py_engine.vi_dazorozoveza import (
    IE_GATE_EVENT,
    IE_GATE_ROLLGUARD,
    IE_GATE_SESSION,
    IECompartments,
    IEUnsupported,
)

MONDAY = 1_704_067_200
HOUR = 3600


def market(count, tf='M15', minutes=15, columns=None):
    columns = columns or walk(count)
    return Series([MONDAY + 60 * minutes * i for i in range(count)], *columns, tf)


def flat(count, price=100.0):
    return [[price] * count for _ in 'ohlcv']


class MarketView(unittest.TestCase):
    def test_slots(self):
        """The timeframes around one; at the ends they repeat."""
        now = MONDAY + 6000 * 60
        cases = [
            ('M1', 1, 'engine', 'M5', [0, 0, 0, 1, 2]),
            ('M1', 1, 'engine', 'H4', [2, 3, 4, 4, 4]),
            ('H1', 60, 'engine', 'H1', [1, 2, 3, 4, 4]),
            ('H1', 60, 'available', 'H1', [3, 3, 3, 4, 4]),
            ('H1', 60, 'engine', 'M30', [-1] * 5),
            ('M1', 1, 'engine', 'D1', [-1] * 5),
        ]
        for tf, minutes, mode, focus, slots in cases:
            with self.subTest((tf, mode, focus)):
                view = IECompartments(market(6000 // minutes, tf, minutes), clamp_mode=mode)
                self.assertEqual([view.IE_ViewSlotTF(focus, slot, now) for slot in range(5)], slots)

    def test_a_market_that_rises(self):
        """With ripples it is a young trend; without them it has run away from its average."""
        for ripple, phase, has_veto in ((3, 3, False), (1, 5, True)):
            with self.subTest(phase):
                closes = [100 + 3 * 1.001**i + i % ripple for i in range(3000)]
                opens = closes[:1] + closes[:-1]
                highs, lows = list(map(max, opens, closes)), list(map(min, opens, closes))
                series = market(3000, columns=[opens, highs, lows, closes, [5.0] * 3000])
                view, now = IECompartments(series, None, 'engine', 'honest'), MONDAY + 3000 * 900
                self.assertEqual([view.IE_Phase('H1', slot, now) for slot in range(5)], [phase] * 5)
                self.assertEqual([view.IE_Direction('H1', slot, now) for slot in range(5)], [1] * 5)
                self.assertEqual([view.IE_Vote('H1', -1, 2, family, now) for family in (3, 4)], [-1, -1])
                self.assertEqual(view.IE_HiVeto('H1', 1, now), has_veto)
                score = view.IE_Confidence('H1', 1, now)
                self.assertGreater(score, 60)
                self.assertAlmostEqual(view.IE_Confidence('H1', -1, now), 100 - score)

    def test_a_market_that_stands_still(self):
        view = IECompartments(market(500, columns=flat(500)))
        now = MONDAY + 500 * 900
        found = view.IE_SnapValid('M15', 2, now), view.IE_Phase('M15', 2, now), view.IE_Direction('M15', 2, now)
        self.assertEqual(found, (False, 0, 0))
        self.assertEqual((view.IE_Confidence('M15', 1, now), view.IE_ConfluenceOK('M15', 1, now)), (50, False))

    def test_levels(self):
        """The price swings between 90 and 110, so there is a zone at each end once 125 bars are there."""
        wave = [100.0 + 10 - abs(i % 40 - 20) for i in range(200)]
        view = IECompartments(market(200, columns=[wave, wave, wave, wave, [1.0] * 200]))

        def levels(bars):
            now = MONDAY + bars * 900
            counts = view.IE_SRSupportCount('M15', now), view.IE_SRResistanceCount('M15', now)
            return *counts, view.IE_SRNearestSupport('M15', 100, now), view.IE_SRNearestResistance('M15', 100, now)

        self.assertEqual(levels(124), (0, 0, 0, 0))
        self.assertEqual(levels(151), (1, 1, 90, 110))
        now = MONDAY + 151 * 900
        self.assertEqual(view.IE_SRStructureSL('M15', 1, 100, 2, now), 89.5)
        self.assertEqual([view.IE_SRStructureTP('M15', 1, 100, risk, now) for risk in (6, 7)], [110, 0])

    def test_what_bars_cannot_tell(self):
        view, now = IECompartments(market(50)), MONDAY
        cases = {
            'IE_Bid: T4 — no quote state; a bar-close twin knows only close': view.IE_Bid,
            'IE_FVGCount: T3 — FVG compartment not ported': lambda: view.IE_FVGCount('M15', now),
            'IE_GateOK(SESSION): T2/T4 — no broker session table in the Lab': lambda: view.IE_GateOK(IE_GATE_SESSION),
            'IE_GateOK(ROLLGUARD): T2 — no server_offset_minutes given; Series time is UTC and the guard is a'
            ' server-time window': lambda: view.IE_GateOK(IE_GATE_ROLLGUARD, now),
            'IE_Spread: T2 — this series carries no Spread column and no default_spread_points was supplied': (
                lambda: view.IE_Spread(now)
            ),
        }
        for message, read in cases.items():
            with self.subTest(message), self.assertRaises(IEUnsupported) as caught:
                read()
            self.assertEqual(str(caught.exception), message)
        self.assertTrue(view.IE_GateOK(IE_GATE_EVENT))
        self.assertEqual((view.IE_RegimeLoaded(), view.IE_AdvisoryLotMult()), (False, 0))
        with self.assertRaisesRegex(ValueError, "base series is 'D1', which is coarser"):
            IECompartments(market(50, 'D1', 1440))

    def test_rollover(self):
        def is_in(clock, *window):
            hour, minute = map(int, clock.split(':'))
            return in_rollguard(int(datetime(2024, 1, 1, hour, minute, tzinfo=timezone.utc).timestamp()), -120, *window)

        usual = {'00:44': False, '00:45': True, '01:00': True, '01:01': False}
        self.assertEqual({clock: is_in(clock) for clock in usual}, usual)
        wrapped = {'01:49': False, '01:55': True, '02:05': True, '02:11': False}
        self.assertEqual({clock: is_in(clock, '23:50', '00:10') for clock in wrapped}, wrapped)
        self.assertFalse(rollguard_ok(MONDAY, 0, '9:30', '00:00'))


class CompartmentRows(unittest.TestCase):
    def setUp(self):
        self.warnings = []

    def judged(self, series, **fields):
        record = {'timeframe': 'H1', 'advType': 'compartment', 'advIeSlot': '0', 'advOp': '>', 'advX': '0'} | fields
        judge = Conditions(Timeframes(series, {'H1'}), {'buyEntry': [record]}, {}, 0.01, self.warnings.append)
        return [judge.fires([record], t + HOUR, True) for t in series.time[::4]]

    def test_every_read_answers(self):
        """Over many bars each is sometimes above a figure that it can reach, and sometimes not."""
        series = market(4000)
        limits = {'Phase': 3, 'Confidence': 50, 'NearestSupportDist': 200, 'NearestResistDist': 200, 'ATR': 4}
        limits |= {'SupportCount': 3, 'ResistanceCount': 3}
        choices = {'advIeBit': 'Doji', 'advIeField': 'MACD hist'}
        for read in READS:
            with self.subTest(read):
                found = self.judged(series, advIeRead=read, advX=limits.get(read, 0), **choices)
                self.assertEqual(set(found), {True, False})
        self.assertEqual(len(READS), 17)

    def test_snapshot_fields(self):
        series = market(1200)
        for label in FIELDS:
            with self.subTest(label):
                self.assertTrue(any(self.judged(series, advIeRead='SnapField', advIeField=label)))
        for unknown in ({'advIeField': 'Nose', 'advIeRead': 'SnapField'}, {'advIeRead': 'Nose'}):
            self.assertFalse(any(self.judged(series, **unknown, advOp='!=', advX='7')))

    def test_slow_data_is_worth_a_warning(self):
        for tf, minutes, count in (('M1', 1, 0), ('M5', 5, 0), ('M15', 15, 1)):
            self.warnings.clear()
            self.judged(market(40, tf, minutes), advIeRead='Phase')
            self.assertEqual(len(set(self.warnings)), count, tf)
