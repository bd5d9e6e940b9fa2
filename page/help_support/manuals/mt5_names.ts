/** What MetaTrader 5 itself calls its menus, windows and buttons. No build can check these: look before you add one. */
export const MT5_NAMES = [
  'Algo Trading',
  'Allow Algo Trading',
  'Allow WebRequest for listed URL',
  'Experts',
  'Expert Advisors',
  'File › Open Data Folder',
  'Inputs',
  'Journal',
  'Load',
  'Market Watch',
  'Navigator',
  'Refresh',
  'Strategy Tester',
  'Templates',
  'Toolbox',
  'Tools › Options › Expert Advisors',
] as const;
