"""What is wrong with the params of a run."""

from math import isfinite

from ..lab_error import LabError

NO_NUMBER = 'These settings need a number: '
NOT_ABOVE_ZERO = 'These settings must be above 0: '
NOT_WHOLE = 'These settings must be whole numbers: '


def warning_of_strangers(params, known):
    """Of params that no rule reads. A slip in a name would otherwise pass for a setting that was tested."""
    strangers = ', '.join(key for key in params or {} if key not in known)
    return strangers and 'The engine has no such params, so these changed nothing: ' + strangers


def check_settings(settings, defaults, above_zero=(), free=(), whole=()):
    """Ends a run before its first bar, and names all settings at fault at once: an emptied field is an empty text.

    What holds a number in the defaults must hold one, except in the `free` settings. Of a table for each timeframe the
    parts are named, as in "tf_sl.M15".
    """
    wrong = [name for name, value in _numbers_of(settings, defaults, free) if not _is_number(value)]
    low = [name for name in above_zero if name not in wrong and not settings[name] > 0]
    broken = [name for name in whole if name not in wrong and settings[name] % 1]
    kinds = (NO_NUMBER, wrong), (NOT_ABOVE_ZERO, low), (NOT_WHOLE, broken)
    faults = [text + ', '.join(names) for text, names in kinds if names]
    if faults:
        raise LabError('. '.join(faults) + '.')


def _numbers_of(settings, defaults, free):
    for name, default in defaults.items():
        value = settings[name]
        if name in free:
            continue
        if _is_number(default):
            yield name, value
        elif isinstance(default, dict) and all(map(_is_number, default.values())):
            parts = value if isinstance(value, dict) else {'': None}
            yield from ((('%s.%s' % (name, part)).rstrip('.'), number) for part, number in parts.items())


def _is_number(value):
    return isinstance(value, (int, float)) and isfinite(value)
