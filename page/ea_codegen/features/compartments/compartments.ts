import { always, type Contribution } from '../../contribution';
import { fillTemplate } from '../../mql';
import header from './compartments_header.mqh';
import init from './compartments_init.mqh';

const API = { version: 1 };

/** The library behind conditions that read the engine's own market view. */
export const compartments: Contribution = {
  on: ({ strategy }) => strategy.readsCompartments,
  header: always(fillTemplate(header, API)),
  steps: { init: always(fillTemplate(init, API)), refresh: always('IE_Refresh(); // before any read') },
};
