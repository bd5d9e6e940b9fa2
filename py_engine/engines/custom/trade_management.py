"""Rules that follow every open position at the end of each bar, whoever opened it.

Each function returns what is to be done on every bar, or None while its rule is switched off.
"""

from math import inf, nan

from ...backtest import _walked
from ...indicators import _rolling_max, _rolling_min, chandelier, supertrend
from ...series import study
from .entries import atr_of, last_high, last_low


def break_even(engine):
    desk, rule = engine.desk, engine.settings['tradeManagement']['breakEven']
    activates, buffer = rule['activatePts'] * desk.point, rule['bufferPts'] * desk.point

    def protect():
        for pos in desk.positions:
            best, stop = desk.best(pos.side), desk.level(pos.entry + pos.side * buffer)
            # No stop can stand where the price has not been
            far_enough = pos.side * (best - pos.entry) >= activates - desk.near and pos.side * (best - stop) > desk.near
            if far_enough and desk.improves(pos, stop):
                desk.move_stop(pos, stop)

    return protect if rule['enabled'] else None


def trailing_stop(engine):
    desk, broker, rule = engine.desk, engine.broker, engine.settings['tradeManagement']['trailingStop']
    activates, distance = rule['activatePts'] * desk.point, rule['distancePts'] * desk.point

    def follow():
        if _walked(broker):
            return
        for pos in desk.positions:
            best = desk.best(pos.side)
            gain = pos.side * (best - pos.entry)
            if gain < activates - desk.near:
                continue
            behind = pos.trail.dist(gain, desk.now, pos.open_time) if pos.trail else distance
            stop = desk.level(best - pos.side * behind)
            if desk.improves(pos, stop, by=desk.point):
                desk.move_stop(pos, stop)

    return follow if rule['enabled'] else None


def buy_max_hold(engine):
    desk, rule = engine.desk, engine.settings['tradeManagement']['buyMaxHold']

    def close():
        for pos in desk.positions:
            is_old = pos.side > 0 and desk.now - pos.open_time > rule['maxMinutes'] * 60
            if is_old and desk.profit(pos) < -abs(rule['maxLossUSD']):
                desk.end(pos, 'maxhold')

    return close if rule['enabled'] else None


class Excursions:
    """How far the bid has gone for and against each position, in bars that closed since it opened."""

    def __init__(self, desk):
        self._desk, self._found, self._bar = desk, {}, None

    def __call__(self):
        desk = self._desk
        if self._bar != desk.i:
            self._bar = desk.i
            self._found = {pos: self._grown(pos) for pos in desk.positions}
        return [(pos, *self._found[pos]) for pos in desk.positions if pos in self._found]

    def _grown(self, pos):
        desk = self._desk
        best, worst = self._found.get(pos, (0, 0))
        gains = pos.side * (desk.high - pos.entry), pos.side * (desk.low - pos.entry)
        return max(best, *gains), max(worst, *(-gain for gain in gains))


def mae_abort(engine):
    """Closes what has gone too far against its trade, where wanted only in a market without direction."""
    desk, rule = engine.desk, engine.settings['tradeManagement']['maeAbort']
    width = rule['widthPts'] * desk.point

    def close():
        for pos, _, worst in engine.excursions():
            if worst >= width - desk.near and (not rule['chopOnly'] or _is_choppy(engine, rule)):
                desk.end(pos, 'mae_abort')

    return close if rule['enabled'] and width > 0 else None


def _is_choppy(engine, rule):
    series = engine.timeframes.series.get(rule['chopTf'])
    i = -1 if series is None else engine.timeframes.closed(rule['chopTf'], engine.desk.now)
    return i >= 0 and study(series, height_in_atrs, int(rule['chopWindow']))[i] <= rule['chopRatio']


def height_in_atrs(series, bars):
    units = atr_of(series, 14)
    highest, lowest = _rolling_max(series.h, bars), _rolling_min(series.l, bars)
    return [(h - l) / unit if unit > 0 else nan for h, l, unit in zip(highest, lowest, units)]


def stale_exit(engine):
    desk, rule = engine.desk, engine.settings['tradeManagement']['staleExit']
    needed = rule['mfePts'] * desk.point

    def close():
        for pos, best, _ in engine.excursions():
            if desk.now - pos.open_time >= rule['minutes'] * 60 and best < needed - desk.near:
                desk.end(pos, 'stale')

    return close if rule['enabled'] and rule['minutes'] > 0 else None


def exit_confirmation(engine):
    """Closes a losing position once a value leaves its usual range, and lets its side wait."""
    desk, rules = engine.desk, engine.exit_confirm

    def close():
        if desk.now % engine.heartbeat:
            return
        for pos in desk.positions:
            rule = rules.get(pos.side)
            if not rule or not _is_deep(desk, pos, rule):
                continue
            value, band = engine.xc_reading(rule['row'], desk.now)
            if value is None or not engine.xc_fires(rule['row'].get('operator') or '>', value, band):
                continue
            desk.end(pos, 'exit_confirm')
            if rule['waitMin'] > 0:
                engine.entries_from[pos.side] = desk.now + rule['waitMin'] * 60

    return close if rules else None


def _is_deep(desk, pos, rule):
    loss = -desk.gain(pos)
    if desk.now - pos.open_time < rule['ageMin'] * 60 or loss <= 0:
        return False
    return rule['depthFrac'] <= 0 or (pos.sl > 0 and loss >= rule['depthFrac'] * abs(pos.entry - pos.sl))


def sentrel(engine):
    """Break-even and a stop behind the market's structure, both by fractions of the way to the target."""
    desk, settings = engine.desk, engine.settings
    rule = settings['tradeManagement']['sentrel']

    def manage():
        for pos in desk.positions:
            way = settings['buyTP' if pos.side > 0 else 'sellTP'] * desk.unit
            if way > 0:
                _follow_structure(engine, rule, pos, way)

    return manage if rule['enabled'] else None


def _follow_structure(engine, rule, pos, way):
    desk, side = engine.desk, pos.side
    gain = side * ((desk.high if side > 0 else desk.low) - pos.entry)
    stops = []
    if rule['beArmFrac'] > 0 and gain >= rule['beArmFrac'] * way - desk.near:
        stops.append(pos.entry + side * rule['beOffFrac'] * way)
    if rule['trailMode'] > 0 and rule['trailArmFrac'] > 0 and gain >= rule['trailArmFrac'] * way - desk.near:
        level = _structure(engine, rule, side)
        if level and side * (desk.close - level) <= 0:
            desk.end(pos, 'sg_break')
            return
        if level:
            stops.append(level)
    stop = desk.level(max(stops, key=lambda x: side * x, default=0))
    if stop > 0 and desk.improves(pos, stop):
        desk.move_stop(pos, stop)


def _structure(engine, rule, side):
    """The price behind which the trade is wrong, or None."""
    timeframes, tf = engine.timeframes, rule['trailTf']
    if tf not in timeframes.series:
        engine.warn(
            'Sentrel trail timeframe %s is not available in this run (finer than the loaded data?)'
            ' - the trail cannot engage.' % tf
        )
        return None
    i = timeframes.closed(tf, engine.desk.now)
    if i < 0:
        return None
    compute = STRUCTURES[min(int(rule['trailMode']), 3)][side]
    level = study(timeframes.series[tf], compute, max(2, int(rule['period'])), rule['mult'])[i]
    return level - side * rule['bufPts'] * engine.desk.point if 0 < level < inf else None


def supertrend_line(series, period, mult):
    return supertrend(series.h, series.l, series.c, period, mult, 'w2')[0]


def chandelier_long(series, period, mult):
    return chandelier(series.h, series.l, series.c, period, mult)[0]


def chandelier_short(series, period, mult):
    return chandelier(series.h, series.l, series.c, period, mult)[1]


STRUCTURES = {
    1: {1: supertrend_line, -1: supertrend_line},
    2: {1: chandelier_long, -1: chandelier_short},
    3: {1: last_low, -1: last_high},
}
