"""Long work tells that it goes on, and ends once nobody waits for it any more.

The Lab runs one thing at a time, so one place knows who waits.
"""

from contextlib import contextmanager
from time import monotonic

try:
    from pyodide.code import run_js
    from pyodide.ffi import can_run_sync, run_sync
except ImportError:
    take_turn = None
else:
    # A sleep of asyncio leaves callbacks behind, and the wish to stop would wait behind all of them.
    take_turn = run_js('() => new Promise((resolve) => setTimeout(resolve))')


OFTEN = 0.25  # seconds


class Stopped(Exception):
    """Comes out of a computation that was stopped. What it has not finished is lost."""


class Watch:
    """Hands on what a run reports, and reports in its place while it is busy for longer."""

    def __init__(self, progress):
        self._progress, self._last, self._due = progress, (0, 0, ''), monotonic() + OFTEN

    def __call__(self, done, total, doing):
        self._last, self._due = (done, total, doing), monotonic() + OFTEN
        return self._progress(done, total, doing)

    def breathe(self, doing, place):
        done, total, before = self._last
        self._last = *(place or (done, total)), doing or before
        if monotonic() < self._due:
            return
        if take_turn and can_run_sync():
            run_sync(take_turn())  # lets the page's wish to stop in
        if self(*self._last) is False:
            raise Stopped


_watch = None


@contextmanager
def watched(progress):
    global _watch
    _watch = Watch(progress) if callable(progress) else None
    try:
        yield _watch
    finally:
        _watch = None


def breathe(doing='', *place):
    """Between two pieces of long work. What is not told anew, the work or its place (done, total), stays as it was."""
    if _watch:
        _watch.breathe(doing, place)
