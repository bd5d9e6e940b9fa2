"""Warns of prices that a file lacks, such as a month that was forgotten when exports were joined. A single trade over
such a hole can earn more than all others, and the strategy looks good.
"""

from time import gmtime, strftime

WEEK = 7 * 86400  # a holiday is no hole: around the Chinese New Year some markets close for almost six days


def warning_of_holes(series):
    """Names the longest hole; an empty text without any."""
    time = series.time[1:]  # files can begin with a single bar from years ago, and no trade is open over that hole
    holes = [(after - before, before, after) for before, after in zip(time, time[1:]) if after - before > WEEK]
    if not holes:
        return ''
    days = tuple(strftime('%Y.%m.%d', gmtime(t)) for t in max(holes)[1:])
    others = ', the longest of %d holes' % len(holes) if len(holes) > 1 else ''
    return (
        'No prices between %s and %s%s — a trade that is open meanwhile earns or loses the whole way at once.'
        ' Unless the market was closed, add what is missing to the price file.' % (*days, others)
    )
