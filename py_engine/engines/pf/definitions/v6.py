"""The portfolio engine v6: what its books trade, and the rules around them."""

from .notation import distances, gate, losing, management, rows, sentrel, term, winning

TITLE = 'v6-Multi-Strategy Engine (six books + three swing books)'

# Label, configuration, risk in percent, and a side's pause: its minutes, and how many stops in a row cause it.
BOOKS = [
    ('S2-BOTH', 'S2-BOTH', 1.0, 15, 2),
    ('S4-BUY', 'S4-BUY', 1.0, 15, 2),
    ('S5-BUY', 'S5-BUY', 1.0, 15, 2),
    ('S6-BUYx', 'S6-BUYx', 3.93, 15, 2),
    ('S4-SELLm', 'S4-SELLm', 1.0, 15, 2),
    ('S6-SELLm', 'S6-SELLm', 2.0, 15, 2),
]
TM_DISABLED = []  # (book, section) of management rules that are off, since the price reaches the target before them

TWO_A_SIDE = {'maxPositions': {'enabled': True, 'maxBuy': 2, 'maxSell': 2}}
BUSY_HOURS = {
    'customWindows': [
        {'startHour': start, 'startMin': 0, 'endHour': end, 'endMin': 0, 'action': 'noTrade'}
        for start, end in ((5, 7), (10, 13), (17, 18))
    ]
}


_OF_S2 = management((4362, 436), (5114, 2557), 1132)
_OF_S4 = management((1739, 174), (1809, 1557), 74)
_OF_S6 = management((1695, 170), (1742, 1557), 59)

BAKED = {
    'S2-BOTH': {
        'buySL': 837,
        'buyTP': 1674,
        'sellSL': 1674,
        'sellTP': 5022,
        'buyEntryConditions': rows("""
            M1 Keltner KUpper > @M5     M5 AwesomeOsc Value > 9.742     H1 Fisher Fisher > before
            H4 Stochastic %K > 33       M15 CCI Value > before          H1 SwingStructure DistFromPivotATR < 9.75
            H1 RVI Value > -0.04
        """),
        'sellEntryConditions': rows("""
            M5 RVI Value crosses_above .Signal      H4 ADX -DI > 18             H4 SuperTrend STDir < 0
            M30 Fisher Fisher > -2.7                M5 WilliamsR Value > -80.0  M5 Stochastic %K > 20.0
            M5 RSI Value > 30.0                     H1 SuperTrend STDir < 0
        """),
        'sellExitConditions': rows('M30 SuperTrend STDir > 0'),
        'tradeManagement': {**_OF_S2, 'breakEven': {**_OF_S2['breakEven'], 'enabled': True}},
        'positionManagement': TWO_A_SIDE,
        'sentrel': sentrel('swing', 'M5', 0.3, 14, 2.0, 120),
    },
    'S4-BUY': {
        'dir': 'BUY',
        **distances(837, 1674),
        'buyEntryConditions': rows("""
            M1 Keltner KUpper > @M5     M5 AwesomeOsc Value > 9.742     H1 ADX ADX < 25     M30 Aroon Down < 78
            H1 Momentum Value > 99.25   M1 WilliamsR Value < @M5        M30 MACD Main > .Signal
        """),
        'tradeManagement': _OF_S4,
        'positionManagement': TWO_A_SIDE,
        'sentrel': sentrel('st', 'M5', 0.5, 10, 3.0, 0),
    },
    'S5-BUY': {
        'dir': 'BUY',
        **distances(837, 1674),
        'buyEntryConditions': rows("""
            M5 RVI Value > 0.166        M5 AwesomeOsc Value > 9.742     H1 ADX ADX < 25
            M30 Fisher Fisher > 0.05    H1 Momentum Value > 99.25       M30 ADX +DI < 34.856254
        """),
        'tradeManagement': management((1746, 175), (1805, 1557), 74),
        'positionManagement': TWO_A_SIDE,
        'sentrel': sentrel('chx', 'M15', 0.3, 22, 2.0, 120),
    },
    'S6-BUYx': {
        'dir': 'BUY',
        **distances(837, 1674),
        'buyEntryConditions': rows("""
            M1 Keltner KUpper > @M5     M5 AwesomeOsc Value > 9.742     H1 ADX ADX < 25
            M1 ADX ADX > .+DI           M30 Aroon Down < 78
        """),
        'buyExitConditions': rows('M1 Keltner KUpper < @M5'),
        'tradeManagement': _OF_S6,
        'positionManagement': TWO_A_SIDE,
        'sentrel': sentrel('chx', 'M5', 0.2, 22, 3.0, 120),
    },
    'S4-SELLm': {
        'dir': 'SELL',
        **distances(837, 1674),
        'sellEntryConditions': rows("""
            M1 Keltner KLower < @M5     M5 AwesomeOsc Value < -9.742    H1 ADX ADX < 25     M30 Aroon Up < 78
            H1 Momentum Value < 100.75  M1 WilliamsR Value > @M5        M30 MACD Main < .Signal
            H4 Candle Close < EMA.Value
        """),
        'tradeManagement': _OF_S4,
        'positionManagement': TWO_A_SIDE,
        'sentrel': sentrel('st', 'M5', 0.3, 10, 3.0, 0),
    },
    'S6-SELLm': {
        'dir': 'SELL',
        **distances(1255, 2511),
        'sellEntryConditions': rows("""
            M1 Keltner KLower < @M5     M5 AwesomeOsc Value < -9.742    H1 ADX ADX < 25     M1 ADX ADX > .-DI
            M30 Aroon Up < 78           H4 Candle Close < EMA.Value     M30 RSI Value > 30
        """),
        'sellExitConditions': rows('M1 Keltner KLower > @M5'),
        'tradeManagement': _OF_S6,
        'positionManagement': TWO_A_SIDE,
        'timeFilters': BUSY_HOURS,
        # Its target is wider than that of S6-BUYx. With these shares, Sentrel acts at the same distances in both.
        'sentrel': {**sentrel('chx', 'M5', 0.133333, 22, 3.0, 120), 'beArm': 0.466667, 'beOff': 0.066667},
    },
}


SWINGS = {
    'on': True,
    'riskPct': 0.625,
    'govOn': True,
    'govScale': True,
    'books': [
        {'tf': 'H2', 'zk': 3.0, 'atr': 10, 'stopK': 2.0},
        {'tf': 'H4', 'zk': 5.0, 'atr': 20, 'stopK': 1.5, 'confirmMask': 5},
        {'tf': 'H4', 'zk': 3.0, 'atr': 14, 'stopK': 2.0},
    ],
    'trend': {'on': True, 'aTf': 'H4', 'aEma': 200, 'bTf': 'D1', 'bFast': 20, 'bSlow': 50, 'cTf': 'H4', 'cEma': 50},
    'exit48': {
        'ageMin': 2880,
        'minR': 0.5,
        'histDrop': 0.026,
        'key': ('macdhistE', 'H4', 12, 26, 9),
        'atrKey': ('atrw', 'H4', 14),
    },
}
CURVE_HALT = {'books': ['S6-SELLm'], 'ddPerLot': 2520.0, 'wins': 2}
S4_SELL_GATE = gate('erMacd', ['S4-SELLm'], -1, erTf='H1', erN=110, erMax=0.0853, tf='M30', f=24, s=52, sig=18)
S6_SELL_GATE = gate('pct', ['S6-SELLm'], -1, feat={'key': ('macdhist', 'M5', 24, 52, 18)}, op='<=', pct=5)

PARAM_OVERRIDES = {
    'execAllowPts': 12.0,
    'tiltBase': 0.64,
    'tiltStep': 0.275,
    'tiltMax': 1.3,
    'bandReducePct': 3.0,
    'bandHaltPct': 8.0,
    'bandFraction': 0.5,
    'bookCompound': True,
    'rhHalt': CURVE_HALT,
    'xss': SWINGS,
    'xSize': [{'kind': 'belowEma', 'books': ['S6-BUYx'], 'sides': [1], 'tf': 'H4', 'period': 50, 'mult': 0.5}],
    'xGates': [
        gate('flatEma', tf='H1', period=100, bars=3, maxPct=0.0138),
        gate('rhHalt', ['S6-SELLm'], -1),
        S4_SELL_GATE,
        gate('rngRvi', ['S2-BOTH'], -1, rTf='H1', rN=14, rMax=1.1921, tf='M5', p=20),
        gate('erAdx', ['S6-BUYx'], 1, erTf='H4', erN=200, erMin=0.1003, tf='M1', p=21),
        gate('atrStoch', ['S2-BOTH'], 1, aTf='H1', aN=110, aMax=0.4456, tf='H4', k=21, d=7, sl=7, min=33.0),
        gate('erAo', ['S5-BUY'], 1, erTf='M5', erN=200, erMax=0.0518, tf='M5', f=5, s=50, min=9.742),
        gate('spread', maxPts=100.0),
        gate(
            'xeHold',
            minutes=0,
            per={'S2-BOTH:1': 60, 'S4-BUY:1': 30, 'S5-BUY:1': 30, 'S6-BUYx:1': 30, 'S4-SELLm:-1': 30},
        ),
        S6_SELL_GATE,
        gate(
            'val', ['S2-BOTH'], 1, any=[term('>=', 87.62, 'rsi', 'M30', 7), term('>=', 94.52, 'stochk', 'M5', 21, 3, 6)]
        ),
        gate('val', ['S4-SELLm'], -1, all=[term('>=', 48.0, 'rsi', 'H4', 21)]),
    ],
    'xExits': [
        losing('XC1', 'S6-BUYx', 1, '>=', 75, 'stochk', 'M15', 5, 3, 6, depth=0.5),
        losing('XC2', 'S2-BOTH', -1, '<=', 25, 'closeema', 'H4', 100, 14, age=30),
        losing('XC3', 'S4-BUY', 1, '>=', 98, 'stochkd', 'M30', 34, 3, 6),
        losing('XC4', 'S4-SELLm', -1, '<=', 5, 'stochkd', 'M30', 34, 3, 3),
        winning('XP1', 'S2-BOTH', -1, 0.3, '<=', 2, 'rsi', 'H1', 14),
        losing('XE1', 'S2-BOTH', 1, '>=', 75, 'macdhist', 'H4', 8, 17, 9, age=30, wait='xe'),
        losing('XE2', 'S2-BOTH', -1, '>=', 75, 'demarker', 'M15', 21, wait='xe'),
        losing('XE3', 'S4-BUY', 1, '<=', 3, 'macdslope', 'M5', 8, 17, 9, depth=0.25, wait='xe'),
        losing('XE4', 'S5-BUY', 1, '<=', 5, 'closepos', 'M5', age=15, wait='xe'),
        losing('XE5', 'S6-BUYx', 1, '<=', 25, 'adxmain', 'H4', 14, depth=0.25, wait='xe'),
        losing('XE6', 'S4-SELLm', -1, '>=', 75, 'adxmain', 'M5', 21, depth=0.25, wait='xe'),
        losing('XE7', 'S6-SELLm', -1, '<=', 10, 'bodyatr', 'H1', 14, wait='xe'),
    ],
    'mExits': [
        {
            'name': 'V6S_S2B',
            'book': 'S2-BOTH',
            'side': 1,
            'mode': 'lose',
            'key': ('macdatr', 'H1', 12, 26, 9, 14),
            'max': -0.07267,
        },
        {
            'name': 'V6S_S4m',
            'book': 'S4-SELLm',
            'side': -1,
            'mode': 'giveback',
            'bestK': 0.5,
            'giveK': 0.4,
            'atrKey': ('atrw', 'M15', 14),
            'key': ('adxmain', 'M15', 28),
        },
    ],
}
