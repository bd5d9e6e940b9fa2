"""The settings of a portfolio. An engine lays its own over them, and the caller's come last."""

HEARTBEAT_S = 300  # entries are judged where a bar closes on a full five minutes

PF_DEFAULTS = {
    # Of the whole account, in percent of its best equity: what must not be lost, and how size shrinks on the way there
    'maxDDGuardPct': 15.0,
    'guardBufferFrac': 0.5,
    'guardProbeFrac': 0.05,
    'guardFlattenMarginPct': 0.75,
    'guardRearmHystPct': 1.0,
    # A share of the usual size until the account has earned so many percent
    'warmupStartFrac': 0.4,
    'warmupCushionPct': 1.0,
    'riskPerTradePct': -1.0,  # for all books, from 0 on
    'riskScale': 1.0,
    'entryCooldownBars': 3,  # of five minutes
    # Of each book, in percent below its own best equity
    'bandReducePct': 3.0,
    'bandHaltPct': 5.0,
    'bandShadows': 2,  # winners on paper that end a halt
    'bandFraction': 0.25,
    'bookBaseEquity': 0.0,
    # The size grows with each other book that wants the same
    'tiltBase': 1.0,
    'tiltStep': 0.0,
    'tiltMax': 0.0,
    'tiltMaxS6x': 0.0,
    'bandsOn': True,
    'xss': None,  # the swing books
    'tradeFromTs': 0,
    'execAllowPts': 0.0,
    'books': {},  # label: changes to single books
}

# What these mean where their field is empty or missing. A scale or a base of 0 means the same.
WHEN_EMPTY = {
    'guardFlattenMarginPct': 0,
    'guardRearmHystPct': 0,
    'warmupStartFrac': 1,
    'warmupCushionPct': 0,
    'riskScale': 1,
    'tiltBase': 1,
    'tiltStep': 0,
    'tiltMax': 0,
    'tiltMaxS6x': 0,
    'tradeFromTs': 0,
    'openGuardGapSec': 0,  # the least break of the market around which stops are guarded
}

# What the changes to a book are called, and where in its configuration they go.
OF_BOOKS = {
    **{key: (key,) for key in ('buySL', 'buyTP', 'sellSL', 'sellTP')},
    'beOn': ('tradeManagement', 'breakEven', 'enabled'),
    'beA': ('tradeManagement', 'breakEven', 'activatePts'),
    'beB': ('tradeManagement', 'breakEven', 'bufferPts'),
    'tsOn': ('tradeManagement', 'trailingStop', 'enabled'),
    'tsA': ('tradeManagement', 'trailingStop', 'activatePts'),
    'tsD': ('tradeManagement', 'trailingStop', 'distancePts'),
    'mhOn': ('tradeManagement', 'buyMaxHold', 'enabled'),
    'mhM': ('tradeManagement', 'buyMaxHold', 'maxMinutes'),
    'minHoldX': ('minHoldBeforeExit',),
    'mhBypX': ('minHoldAdverseBypassPct',),
}
OF_ROWS = 'risk_pct', 'recd_min', 'recd_k'
