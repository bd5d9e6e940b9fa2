"""The portfolio engine v7 for scripts that ask for it by its module: its definition, and a run of it."""

from .pf import run_portfolio
from .pf.definitions.v7 import BAKED, BOOKS, PARAM_OVERRIDES, TITLE, TM_DISABLED

__all__ = ['BAKED', 'BOOKS', 'PARAM_OVERRIDES', 'TITLE', 'TM_DISABLED', 'run']


def run(series, params=None, cfg_bt=None, progress=None):
    return run_portfolio(series, 'v7', params, cfg_bt, progress)
