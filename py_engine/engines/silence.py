"""Why signals have led to no trade, or why there were none: a result without trades has to say so."""

from .base import LEAST_LOTS


def dollars(amount):
    return '${:,.2f}'.format(amount).removesuffix('.00')


class Silence:
    """Counts as the run goes, and tells at its end."""

    def __init__(self):
        self.signals = self.judged = 0
        # Bars and heartbeats on which nothing was judged
        self.closed = self.limited = self.cold = self.blind = 0
        self._refused = {}  # kind: how often, and the sentence for the one that came nearest to a trade

    def refuse(self, kind, sentence, nearness=0):
        times, nearest, known = self._refused.get(kind, (0, None, ''))
        is_nearer = nearest is None or nearness > nearest
        self._refused[kind] = times + 1, *((nearness, sentence) if is_nearer else (nearest, known))

    def size_too_small(self, share, equity, loss):
        """`loss` is that of the smallest lot."""
        risk = '%g%% of %s is less than the %s' % (share, dollars(equity), dollars(loss))
        self.refuse('risk', '%s that the smallest lot risks.' % risk, equity)

    def order_refused(self, lots, distance, spread):
        """`distance` is that of the stop from the price, which has the spread on its other side."""
        if lots < LEAST_LOTS:
            self.refuse('lots', '%g lots is less than the smallest lot, %g.' % (lots, LEAST_LOTS), lots)
        elif distance > spread + 1e-6:  # both are differences of floats
            self.refuse('target', 'the target lies beyond the price.')
        else:
            reason = 'a stop %.5g away lies beyond the price, within the spread of %.5g.' % (distance, spread)
            self.refuse('stop', reason, distance - spread)

    def told(self, base, heartbeat):
        for times, _, sentence in self._refused.values():
            yield '%s signal%s without a trade: %s' % (format(times, ','), 's' * (times > 1), sentence)
        if self.judged and not self.signals:
            yield 'No entry signal: {:,} {} bars were judged, and none gave one.'.format(self.judged, heartbeat)
        reasons = (
            (self.closed, base, 'lay outside the trading hours'),
            (self.limited, base, 'were blocked by a limit'),
            (self.cold, heartbeat, 'came before the indicators had enough data'),
            (self.blind, heartbeat, 'lacked a value that the conditions ask for'),
        )
        known = ['{:,} {} bars {}'.format(*reason) for reason in reasons if reason[0]]
        if known and not self.judged:
            yield 'No signal was judged: %s.' % ', '.join(known)
