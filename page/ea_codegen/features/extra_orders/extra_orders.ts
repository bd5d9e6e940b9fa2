import type { Contribution } from '../../contribution';
import { fillTemplate } from '../../mql';
import { hedgeBasics } from '../hedging/hedge_basics';
import template from './extra_orders.mqh';

/** The orders beside the entries that signals open: grid levels and hedges. */
export const extraOrders: Contribution = {
  on: (c) => c.form.positionManagement.gridTrading.enabled || hedgeBasics.on!(c),
  title: 'GRID AND HEDGE ORDERS',
  functions: (c) => fillTemplate(template, { opened: c.at('extraOrderOpened') }),
};
