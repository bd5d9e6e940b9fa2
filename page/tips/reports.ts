export const loadReport: Record<string, string> = {
  'file-input':
    'A Strategy Tester report. It is read on this computer and fills all pages of the Analyser with its trades.',
  'mql-file-input':
    'The source of the EA that made the report. Analyses then name its own inputs, and optimised code builds on it.',
  'mql-input': 'The same source as text, to paste or correct. It counts once you confirm it.',
};

export const tradeLog: Record<string, string> = {
  'trade-filter-type': 'Shows only trades of this result or direction. The line beside it counts what is left.',
  'trade-filter-hour': 'Shows only trades that opened in this hour of the server’s clock.',
  'trade-filter-dow': 'Shows only trades that opened on this weekday, by the server’s clock.',
};

export const monteCarlo: Record<string, string> = {
  'mc-sims': 'How many versions of your backtest are made, 100 to 10,000. More give steadier figures and take longer.',
  'mc-method': 'How each version differs from your backtest. What the chosen method tells is written below.',
  'mc-sizing':
    'Replays each result as money, or as a share of the balance that grows and shrinks with it. Automatic follows the report.',
  'mc-cost':
    'The most that each trade loses on top, in percent of the average result, win or loss. Higher tests worse spreads and slippage.',
};

export const walkForward: Record<string, string> = {
  'wf-folds':
    'Parts into which the backtest is cut, 3 to 12. More show shorter stretches; with under 10 trades a part does not count.',
  'wf-by': 'Gives each part the same length of time, or the same number of trades if they come unevenly.',
};

export const comparison: Record<string, string> = {
  'cmp-add-input': 'Loads one more report into the next free slot. The same report, loaded again, takes its old place.',
};
