import unittest
from inspect import isfunction, signature
from math import atanh, isclose, log, log10, nan, sqrt
from statistics import correlation, fmean, linear_regression, quantiles, stdev, variance

from market import walk

from py_engine import indicators as of

# Two days of half-hours, again and again; from bar 130 on the market stands still for 60 bars.
O, H, L, C, V = walk(400, seed=5)
for i in range(130, 190):
    O[i] = H[i] = L[i] = C[i] = C[129]
TIME = [1_735_776_000 + i * 1800 for i in range(400)]
DAY = [t // 86400 for t in TIME]
BEFORE = [C[0], *C]
TR = [max(h, c) - min(l, c) for h, l, c in zip(H, L, BEFORE)]
R = [nan] + [log(b / a) for a, b in zip(C, C[1:])]
ATR = of.atr(H, L, C, 14)
SMA20 = of.sma(C, 20)
V20 = of.sma(V, 20)


def last(x, i, period):
    """The last values up to this bar; without so many there is no result."""
    return x[i + 1 - period : i + 1] if i + 1 >= period else [nan] * period


def top(i, period):
    return max(last(H, i, period))


def bottom(i, period):
    return min(last(L, i, period))


def place(x, i, period):
    x = last(x, i, period)
    return (x[-1] - min(x)) / (max(x) - min(x)) if all(v == v for v in x) else nan


def back(x, i, bars=1):
    return x[i - bars] if i >= bars else nan


def linear(x, i, period):
    return sum(w * v for w, v in enumerate(last(x, i, period), 1)) / sum(range(1, period + 1))


def day_before(i):
    """High, low and last close."""
    bars = [k for k in range(i) if DAY[k] == DAY[i] - 1]
    return max(H[k] for k in bars), min(L[k] for k in bars), C[bars[-1]]


def vwap(i):
    bars = [k for k in range(i + 1) if DAY[k] == DAY[i]]
    return sum((H[k] + L[k] + C[k]) / 3 * V[k] for k in bars) / sum(V[k] for k in bars)


def pressure(i, period):
    return sum(last([c - min(l, b) for c, l, b in zip(C, L, BEFORE)], i, period)) / sum(last(TR, i, period))


def money_flow(i):
    flows = [((c - l) - (h - c)) / (h - l) * v for h, l, c, v in zip(*(last(x, i, 20) for x in (H, L, C, V)))]
    return sum(flows) / sum(last(V, i, 20))


def moments(i, m):
    x = last(R, i, m)
    return [fmean((v - fmean(x)) ** power for v in x) for power in (2, 3, 4)]


def shape(i, m=30):
    second, third, fourth = moments(i, m)
    skew = third / second**1.5 * sqrt(m * (m - 1)) / (m - 2)
    return skew, ((m + 1) * (fourth / second**2 - 3) + 6) * (m - 1) / ((m - 2) * (m - 3))


def case(name, columns, *rules):
    return name, columns, rules


def definitions():
    """For each output the column of the library, and what it should be at a bar."""
    ema13, ema20, atr20, atr22 = of.ema(C, 13), of.ema(C, 20), of.atr(H, L, C, 20), of.atr(H, L, C, 22)
    deviation = of.stddev(C, 20)
    thrice = of.ema(of.ema(of.ema(C, 14), 14), 14)
    raw_hull = [2 * linear(C, i, 8) - linear(C, i, 16) for i in range(400)]
    height = of.ema([h - l for h, l in zip(H, L)], 9)
    twice = of.ema(height, 9)
    ups = [max(c - b, 0) for c, b in zip(C, BEFORE)]
    moves = [nan] + [abs(c - b) for c, b in zip(C[1:], C)]
    plus = [nan] + [abs(h - l) for h, l in zip(H[1:], L)]
    minus = [nan] + [abs(l - h) for l, h in zip(L[1:], H)]
    rsi, streak = of.rsi(C, 14), of.close_streak(C)
    short_rsi, streak_rsi, quick_rsi = of.rsi(C, 3), of.rsi(streak, 2), of.ema(rsi, 5)
    step = [100 * (c - b) / b for c, b in zip(C, BEFORE)]
    step[0] = nan
    rsi_place = [100 * place(rsi, i, 14) if moved(rsi, i, 14) else nan for i in range(400)]
    mean4 = [(top(i, 20) + bottom(i, 20) + 2 * SMA20[i]) / 4 for i in range(400)]
    away = [c - m for c, m in zip(C, mean4)]
    steps = [
        sqrt((m / (top(i, 30) - bottom(i, 30))) ** 2 + 1 / 900) if top(i, 30) > bottom(i, 30) else nan
        for i, m in enumerate(moves)
    ]
    balance = [sum((c > b) * v - (c < b) * v for c, b, v in zip(C, BEFORE, V[: i + 1])) for i in range(400)]
    rising = [v * (c > b) for v, c, b in zip(V, C, BEFORE)]
    parkinson = [log(h / l) ** 2 for h, l in zip(H, L)]
    rate = [[100 * (c / back(C, i, bars) - 1) for i, c in enumerate(C)] for bars in (10, 15, 20, 30)]
    kst = [sum(w * fmean(last(r, i, p)) for w, r, p in zip((1, 2, 3, 4), rate, (10, 10, 10, 15))) for i in range(400)]

    yield case(
        'keltner',
        of.keltner(H, L, C),
        lambda i: ema20[i] + 2 * atr20[i],
        lambda i: ema20[i],
        lambda i: ema20[i] - 2 * atr20[i],
    )
    yield case(
        'chandelier',
        of.chandelier(H, L, C),
        lambda i: top(i, 22) - 3 * atr22[i],
        lambda i: bottom(i, 22) + 3 * atr22[i],
    )
    yield case('vwap_daily', [of.vwap_daily(TIME, H, L, C, V)], vwap)
    yield case('hma', [of.hma(C)], lambda i: linear(raw_hull, i, 4))
    yield case(
        'vortex',
        of.vortex(H, L, C),
        lambda i: sum(last(plus, i, 14)) / sum(last(TR, i, 14)),
        lambda i: sum(last(minus, i, 14)) / sum(last(TR, i, 14)),
    )
    yield case('trix', [of.trix(C)], lambda i: 100 * (thrice[i] / back(thrice, i) - 1))
    yield case(
        'pivots_daily',
        of.pivots_daily(TIME, H, L, C),
        lambda i: sum(day_before(i)) / 3,
        lambda i: 2 * sum(day_before(i)) / 3 - day_before(i)[1],
        lambda i: 2 * sum(day_before(i)) / 3 - day_before(i)[0],
        lambda i: sum(day_before(i)) / 3 + day_before(i)[0] - day_before(i)[1],
        lambda i: sum(day_before(i)) / 3 - day_before(i)[0] + day_before(i)[1],
    )
    yield case(
        'rolling_pctile',
        [of.rolling_pctile(rsi, 21, 95), of.rolling_pctile(C, 1, 300)],
        lambda i: quantiles(last(rsi, i, 21), n=20, method='inclusive')[18] if i >= 34 else nan,
        lambda i: max(last(C, i, 2)),
    )
    yield case(
        'range_state',
        of.range_state(H, L, C),
        lambda i: (top(i, 12) - bottom(i, 12)) / ATR[i],
        lambda i: (C[i] - bottom(i, 12)) / (top(i, 12) - bottom(i, 12)),
    )
    yield case(
        'choppiness',
        [of.choppiness(H, L, C)],
        lambda i: 100 * log10(sum(last(TR, i, 14)) / (top(i, 14) - bottom(i, 14))) / log10(14),
    )
    yield case(
        'efficiency_ratio', [of.efficiency_ratio(C)], lambda i: abs(C[i] - back(C, i, 10)) / sum(last(moves, i, 10))
    )
    yield case('cmo', [of.cmo(C)], lambda i: 100 * (2 * sum(last(ups, i, 14)) / sum(last(moves, i, 14)) - 1))
    yield case(
        'ultimate_osc',
        [of.ultimate_osc(H, L, C)],
        lambda i: 100 * (4 * pressure(i, 7) + 2 * pressure(i, 14) + pressure(i, 28)) / 7,
    )
    yield case('kst', of.kst(C), lambda i: kst[i], lambda i: fmean(last(kst, i, 9)))
    yield case(
        'mass_index',
        [of.mass_index(H, L)],
        lambda i: sum(a / b for a, b in zip(last(height, i, 25), last(twice, i, 25))),
    )
    yield case(
        'elder_ray', of.elder_ray(H, L, C), lambda i: (H[i] - ema13[i]) / ATR[i], lambda i: (L[i] - ema13[i]) / ATR[i]
    )
    yield case(
        'percent_rank',
        [of.percent_rank(C, 30)],
        lambda i: 100 * sum(v < C[i] for v in last(C, i, 30)) / 29 if i >= 29 else nan,
    )
    yield case(
        'connors_rsi',
        [of.connors_rsi(C)],
        lambda i: (
            (short_rsi[i] + streak_rsi[i] + 100 * sum(v < step[i] for v in last(step, i, 100)) / 99) / 3
            if i >= 100
            else nan
        ),
    )
    yield case('qqe_rsi_ma', of.qqe_rsi_ma(C), lambda i: quick_rsi[i], lambda i: quick_rsi[i] - back(quick_rsi, i))
    yield case('stoch_rsi', [of.stoch_rsi(C)], lambda i: fmean(last(rsi_place, i, 3)))
    yield case(
        'ttm_squeeze',
        of.ttm_squeeze(H, L, C),
        lambda i: 2 * deviation[i] + abs(SMA20[i] - ema20[i]) < 1.5 * atr20[i] if i >= 20 else nan,
        lambda i: (
            (lambda line: line.intercept + 19 * line.slope)(linear_regression(range(20), last(away, i, 20))) / ATR[i]
        ),
    )
    yield case(
        'linreg',
        of.linreg(C, 20, ATR),
        lambda i: 20 * linear_regression(range(20), last(C, i, 20)).slope / ATR[i],
        lambda i: correlation(range(20), last(C, i, 20)) ** 2,
    )
    yield case(
        'dpo',
        [of.dpo(C), of.dpo(C, 20, ATR)],
        lambda i: C[i] - back(SMA20, i, 11),
        lambda i: (C[i] - back(SMA20, i, 11)) / ATR[i],
    )
    yield case('zscore', [of.zscore(C)], lambda i: (C[i] - SMA20[i]) / stdev(last(C, i, 20)))
    yield case(
        'fractal_dimension',
        [of.fractal_dimension(H, L, C)],
        lambda i: 1 + (log(sum(last(steps, i, 30))) + log(2)) / log(60),
    )
    yield case(
        'return_stats',
        of.return_stats(H, L, C).values(),
        lambda i: variance(last([sum(last(R, k, 10)) for k in range(400)], i, 60)) / (10 * variance(last(R, i, 60))),
        lambda i: correlation(last(R, i, 30)[:-1], last(R, i, 30)[1:]),
        lambda i: shape(i)[0],
        lambda i: shape(i)[1],
        lambda i: sqrt(fmean(last(parkinson, i, 20)) / (4 * log(2)) / variance(last(R, i, 20))),
        lambda i: fmean([r * r for r in last(R, i, 10)]) / fmean([r * r for r in last(R, i, 50)]),
    )
    yield case(
        'tick_volume_stats',
        of.tick_volume_stats(C, H, L, V).values(),
        lambda i: V[i] / V20[i],
        lambda i: fmean(last(V, i, 5)) / V20[i],
        lambda i: (balance[i] - back(balance, i, 20)) / (20 * V20[i]),
        money_flow,
        lambda i: 100 * sum(last(rising, i, 10)) / sum(last(V, i, 10)),
    )
    yield case(
        'day_levels',
        of.day_levels(TIME, O, H, L, C).values(),
        lambda i: (C[i] - day_before(i)[0]) / ATR[i],
        lambda i: (C[i] - day_before(i)[1]) / ATR[i],
        lambda i: (C[i] - day_before(i)[2]) / ATR[i],
        lambda i: (C[i] - O[DAY.index(DAY[i])]) / ATR[i],
        lambda i: (C[i] - 10 * round(C[i] / 10)) / ATR[i],
        lambda i: (C[i] - 50 * round(C[i] / 50)) / ATR[i],
        lambda i: 100 * (C[i] - day_before(i)[1]) / (day_before(i)[0] - day_before(i)[1]),
    )
    schaff = [e - f for e, f in zip(of.ema(C, 23), of.ema(C, 50))]
    for _ in range(2):
        stochastic, schaff = [100 * place(schaff, i, 10) if moved(schaff, i, 10) else nan for i in range(400)], [nan]
        for v in stochastic:
            schaff.append(schaff[-1] if v != v else v if schaff[-1] != schaff[-1] else (schaff[-1] + v) / 2)
        del schaff[0]
    yield case('schaff_tc', [of.schaff_tc(C)], lambda i: schaff[i])
    macd_sides, stochastic_sides = sides(*of.macd(C)), sides(*of.stochastic(H, L, C, 14, 3, 3))
    yield case(
        'event_ages',
        of.event_ages(H, L, C, cap=5).values(),
        lambda i: age(macd_sides, i),
        lambda i: macd_sides[i] * min(age(macd_sides, i), 5),
        lambda i: age(stochastic_sides, i),
    )
    close_sides = [(c > b) - (c < b) for c, b in zip(C, BEFORE)]
    at_top, at_bottom = [h >= top(i, 20) for i, h in enumerate(H)], [l <= bottom(i, 20) for i, l in enumerate(L)]
    yield case(
        'bar_stats',
        of.bar_stats(H, L, C).values(),
        lambda i: close_sides[i] * (age(close_sides, i) + 1),
        lambda i: sum(v > 0 for v in last(close_sides, i, 10)) if i >= 9 else nan,
        lambda i: at_top[i::-1].index(True) if any(at_top[: i + 1]) else i,
        lambda i: at_bottom[i::-1].index(True) if any(at_bottom[: i + 1]) else i,
    )


def moved(x, i, period):
    return len(set(last(x, i, period))) > 1


def sides(line, signal):
    return [(a > b) - (a < b) if b == b else nan for a, b in zip(line, signal)]


def age(x, i):
    """For how many bars the value has been the same."""
    return next((k for k in range(i) if x[i - k - 1] != x[i]), i)


def value(definition, i):
    try:
        v = definition(i)
    except (ArithmeticError, AttributeError, IndexError, ValueError):
        return None
    return None if v != v else v


class Studies(unittest.TestCase):
    def test_every_bar_is_as_defined(self):
        for name, columns, rules in definitions():
            for number, (column, rule) in enumerate(zip(columns, rules, strict=True)):
                with self.subTest(name, output=number):
                    self.assertEqual(len(column), 400)
                    wanted = [value(rule, i) for i in range(400)]
                    found = [None if v != v else v for v in column]
                    wrong = [
                        (i, a, b)
                        for i, (a, b) in enumerate(zip(found, wanted))
                        if (a is None) != (b is None) or a is not None and not isclose(a, b, rel_tol=1e-7, abs_tol=1e-9)
                    ]
                    self.assertEqual(wrong[:5], [])

    def test_few_bars_and_periods_of_0_or_1(self):
        for count in (0, 1, 2, 16, 60):
            prices = {'open': O, 'high': H, 'low': L, 'close': C, 'volume': V, 'time': TIME, 'x': C}
            given = {name: column[:count] for name, column in prices.items()} | {'p': 50}
            for name, study in vars(of).items():
                if not isfunction(study) or name in ('_price', 'compute_all'):
                    continue
                wanted = signature(study).parameters.values()
                usual = {v.name: given.get(v.name, 5) for v in wanted if v.default is v.empty}
                numbers = [v.name for v in wanted if isinstance(v.default, int) or v.name == 'period']
                for change in {}, dict.fromkeys(numbers, 0), dict.fromkeys(numbers, 1):
                    with self.subTest(name, count=count, **change):
                        found = study(**usual | change)
                        columns = list(found.values()) if isinstance(found, dict) else found
                        for column in columns if isinstance(columns, (list, tuple)) else [columns]:
                            self.assertEqual(len(column), count)

    def check(self, found, wanted):
        for column, expected in zip(found, wanted, strict=True):
            self.assertEqual([None if v != v else round(v, 9) for v in column], expected)

    def test_supertrend(self):
        close = [10, 10, 11, 12, 8, 8, 13]
        found = of.supertrend([c + 1 for c in close], [c - 1 for c in close], close, 1, 1)
        self.check(found, [[None, 8, 9, 10, 12, 10, 7], [None, 1, 1, 1, -1, -1, 1]])

    def test_swings(self):
        close = [10, 11, 10, 9, 10, 11, 12, 11, 10]
        kinds, ages, ways = [1, 1, -1, -1, -1, 1], [2, 3, 2, 3, 4, 2], [-2, -1, 2, 3, 2, -2]
        gap = [None] * 3
        self.check(of.swing_structure(close, close, close, 1, 2), [gap + kinds, gap + ages, gap + ways])
        self.check(of.swing_levels(close, close, close, 1, 2), [[None] * 5 + [9] * 4, gap + [11] * 5 + [12]])

    def test_fisher(self):
        first = round(atanh(0.33), 9)
        second = round(atanh(-0.33 + 0.67 * 0.33) + atanh(0.33) / 2, 9)
        self.check(of.fisher([1, 2, 1], [1, 2, 1], 2), [[None, first, second], [None, None, first]])

    def test_heiken_ashi(self):
        self.check(of.heiken_ashi([2, 4], [6, 9], [1, 3], [3, 8]), [[2.5, 2.75], [3, 6]])

    def test_wilders_range(self):
        self.check([of.atr_w2([3, 5, 4], [1, 2, 3], [2, 4, 3], 2)], [[None, 2.5, 1.75]])
