"""Prices for the tests: the same in every run and on every machine."""


def walk(count, seed=1, step=0.01):
    """Opens, highs, lows, closes and volumes of a market that wanders about, in whole steps of the price."""
    state = seed

    def chance(below):
        nonlocal state
        state = (state * 1103515245 + 12345) % 2**31
        return (state >> 8) % below

    price, bars = 200_000, []
    for _ in range(count):
        open = price
        price += chance(401) - 200
        high, low = max(open, price) + chance(120), min(open, price) - chance(120)
        bars.append((round(open * step, 5), round(high * step, 5), round(low * step, 5), round(price * step, 5)))
        bars[-1] += (float(chance(900) + 1),)
    return [list(column) for column in zip(*bars)] or [[] for _ in 'ohlcv']
