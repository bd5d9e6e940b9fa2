"""What engines do alike with their orders and stops. Prices are bid prices; `side` is 1 for a long, -1 for a short."""

from ..backtest import TrailSpec


def after_gap(side, price, gap, sl, tp):
    """Stop and target were planned before the price jumped. Where it lies beyond one of them, both come along."""
    if (sl and side * (price - sl) <= 0) or (tp and side * (tp - price) <= 0):
        return tuple(level + gap if level else 0 for level in (sl, tp))
    return sl, tp


def enter(broker, side, lots, bid, sl, tp, now, tag):
    """At market, with stop and target as planned from this price."""
    if broker.cfg.fill_next_open and broker.next_open is not None:
        price = broker.next_open + (broker.spread() if side > 0 else 0)
        sl, tp = after_gap(side, price, broker.next_open - bid, sl, tp)
    return broker.open(side, lots, bid, sl, tp, now, tag)


def trail_spec(p, side, risk, start, distance, point):
    """`start` and `distance` are shares of the way to the stop. The settings can ask for points, or for one side.

    Without a distance nothing trails: no broker takes a stop at the price itself, or beyond it.
    """
    if p['trail_mode'] == 1 and risk > 0:
        spec = TrailSpec(start * risk, distance * risk)
    else:
        spec = TrailSpec(p['trail_act_pts'] * point, p['trail_dst_pts'] * point)
    return spec if spec.dst_px > 0 and p['trail_side'] in (2, 0 if side > 0 else 1) else None


def is_better(pos, stop):
    return not pos.sl or pos.side * (stop - pos.sl) > 0


def trail_bar(pos, high, low, spread):
    """Moves the stop behind the best price of a bar along whose path the broker has not moved it."""
    best = high if pos.side > 0 else low + spread
    if pos.trail and pos.side * (best - pos.entry) >= pos.trail.act_px:
        stop = best - pos.side * pos.trail.dst_px
        if is_better(pos, stop):
            pos.sl = stop
