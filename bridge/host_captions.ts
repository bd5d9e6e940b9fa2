/** What the host shows outside the page. The manuals name it and draw it. */
import { PRODUCT } from './product';

export const TRAY_MENU = {
  open: `Open ${PRODUCT.name}`,
  background: 'Start in the background with the computer',
  quit: `Quit ${PRODUCT.name}`,
};

export const HELP_MENU = { title: 'Help', documentation: 'Documentation', support: 'Support' };

export const RESTART_QUESTION = {
  title: 'MetaTrader 5 needs a restart to finish an engine update',
  now: 'Restart now',
  later: 'Later',
};
