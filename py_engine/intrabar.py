"""Inside a bar: what a price path meets first, and how it moves trailing stops.

A path is walked leg by leg. A leg is (start, end, top, bottom, spread, drop, rise), in bid prices: it may stray beyond
its two ends, and where the data tell, `drop` and `rise` are its largest moves against a running high and low.
"""

from math import inf

NOT_RECORDED = -32768
BARS_AT_ONCE = 256


def touch(cfg):
    """How near counts as touched. Bid plus spread is a sum of floats and can miss by a hair what it touches exactly."""
    return cfg.point * 1e-6


def from_side(side, spread, leg):
    """The leg as a position sees it: a short by the ask, and negated, so that for both up is a gain."""
    start, end, top, bottom, _, drop, rise = leg
    if side > 0:
        return start, end, top, bottom, drop
    return -start - spread, -end - spread, -bottom - spread, -top - spread, rise


def walk_legs(broker, t, i, spread):
    """Walks bar `i` along the path that its price file carries."""
    if not broker.positions:
        return
    paths, point = broker._series.tb, broker.cfg.point
    at_high, at_low = paths.sp_hi[i], paths.sp_lo[i]
    at_high = spread if at_high == NOT_RECORDED else at_high * point
    at_low = spread if at_low == NOT_RECORDED else at_low * point
    if _reaches_any(broker, *_reach(paths, i, point), max(spread, at_high, at_low), min(spread, at_high, at_low)):
        _walk(broker, t, _legs(paths, i, point, spread, at_high, at_low))


def _reach(paths, i, point):
    """The highest and the lowest price of the bar's path. Kept with the paths, for all runs over them."""
    kept = vars(paths).setdefault('reach', {})
    number, bar = divmod(i, BARS_AT_ONCE)
    if number not in kept:
        first = number * BARS_AT_ONCE
        rows = [paths.row(k) for k in range(first, min(first + BARS_AT_ONCE, len(paths)))]
        path, above, below, *others = zip(*rows)
        tops, bottoms = ([x / paths.scale for x in map(find, path)] for find in (max, min))
        if None not in (above[0], *(column[0] for column in others)):
            tops = [x + max(strays) * point for x, strays in zip(tops, above)]
            bottoms = [x - max(strays) * point for x, strays in zip(bottoms, below)]
        kept[number] = list(zip(tops, bottoms))
    return kept[number][bar]


def _legs(paths, i, point, spread, at_high, at_low):
    path, iv_hi, iv_lo, iv_drop, iv_rise = paths.row(i)
    known = iv_drop is not None and iv_rise is not None
    high, low = path.index(max(path)), path.index(min(path))
    prices = [x / paths.scale for x in path]
    for k, (start, end) in enumerate(zip(prices, prices[1:])):
        leg_spread = at_high if high in (k, k + 1) else at_low if low in (k, k + 1) else spread
        top, bottom, drop, rise = max(start, end), min(start, end), None, None
        if known:
            top += iv_hi[k] * point
            bottom -= iv_lo[k] * point
            drop, rise = iv_drop[k] * point, iv_rise[k] * point
        yield start, end, top, bottom, leg_spread, drop, rise


def walk_ticks(broker, t, k, spread):
    """Walks the tape's minute `k` from tick to tick."""
    if not broker.positions:
        return
    point = broker._tp.point
    bids, spreads = broker._tp.slice(k)
    prices = [bid * point for bid in bids]
    costs = [s * point if s > 0 else spread for s in spreads]
    if len(prices) < 2:
        return
    if not broker._mgmt_cb and not _reaches_any(broker, max(prices), min(prices), max(costs), min(costs)):
        return
    legs = (
        (start, end, max(start, end), min(start, end), cost, None, None)
        for start, end, cost in zip(prices, prices[1:], costs[1:])
    )
    _walk(broker, t, legs, broker.cfg.stop_fill == 'tick', broker._mgmt_cb)


def _reaches_any(broker, top, bottom, widest, narrowest):
    """Whether anything can happen between these prices. Most bars reach nothing and need no walk."""
    near = touch(broker.cfg)
    for pos in broker.positions:
        side = pos.side
        best, worst = (top, bottom) if side > 0 else (-bottom - narrowest, -top - widest)
        entry, stop = side * pos.entry, side * pos.sl if pos.sl > 0 else -inf
        if worst - near <= stop or (pos.mae_abort > 0 and worst - near <= entry - pos.mae_abort):
            return True
        if pos.tp > 0 and best + near >= side * pos.tp:
            return True
        trail = pos.trail
        if trail and best - entry >= trail.act_px - near and best - trail.dst_px > stop:
            return True
    return False


def _walk(broker, t, legs, fill_at_tick=False, manage=None):
    cfg = broker.cfg
    near = touch(cfg)
    least = cfg.stops_level_pts * cfg.point - near
    for leg in legs:
        for pos in tuple(broker.positions):
            _exit_at_level(broker, pos, t, leg, near, fill_at_tick)
        if not broker.positions:
            return
        for pos in tuple(broker.positions):
            if pos.trail and pos.trail.dst_px >= least:
                _trail(broker, pos, t, leg, near)
        if manage and broker.positions:
            _, end, top, bottom, *_ = leg
            manage(end, top, bottom, t)


def _exit_at_level(broker, pos, t, leg, near, fill_at_tick):
    """Of the levels within reach, the one that the leg meets first on its way."""
    side = pos.side
    start, end, top, bottom, _ = from_side(side, leg[4], leg)
    levels = []
    if pos.sl > 0 and bottom - near <= side * pos.sl:
        levels.append((side * pos.sl, 'sl'))
    if pos.mae_abort > 0 and bottom - near <= side * pos.entry - pos.mae_abort:
        levels.append((side * pos.entry - pos.mae_abort, 'mae-abort'))
    if pos.tp > 0 and top + near >= side * pos.tp:
        levels.append((side * pos.tp, 'tp'))
    if not levels:
        return
    level, reason = (max if end < start else min)(levels, key=lambda found: found[0])
    if fill_at_tick and reason != 'tp':
        level = start if start - near <= level else end
    broker.close(pos, side * level, t, reason)


def _trail(broker, pos, t, leg, near):
    side, trail = pos.side, pos.trail
    _, _, top, _, drop = from_side(side, leg[4], leg)
    gain = top - side * pos.entry
    if gain < trail.act_px - near:
        return
    distance = trail.dist(gain, t, pos.open_time)
    old, new = side * pos.sl if pos.sl > 0 else -inf, top - distance
    if drop is not None and drop >= distance - near and new > old + near:
        broker.close(pos, side * new, t, 'sl')
    elif new > old + trail.step_px + near:
        pos.sl = side * new  # counts from the next leg on
