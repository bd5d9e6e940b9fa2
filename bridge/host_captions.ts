/** What the host shows outside the page. The manuals name it and draw it. */
import { PRODUCT } from './product';
import type { UnsavedWork } from './records';

export const TRAY_MENU = {
  open: `Open ${PRODUCT.name}`,
  background: 'Start in the background with the computer',
  quit: `Quit ${PRODUCT.name}`,
};

export const FILE_MENU = { title: 'File', exit: 'Exit' };

export const HELP_MENU = { title: 'Help', documentation: 'Documentation', support: 'Support' };

export const RESTART_QUESTION = {
  title: 'MetaTrader 5 needs a restart to finish an engine update',
  now: 'Restart now',
  later: 'Later',
};

export const UNSAVED_STRATEGY: UnsavedWork = {
  what: 'The strategy in your forms is not saved.',
  how: 'Export in the top bar keeps it in a file.',
};
