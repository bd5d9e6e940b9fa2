import { always, type Feature } from '../feature';
import { fill } from '../mql';
import template from './extra_orders.mqh';

/** The orders beside the entries that signals open: grid levels and hedges. */
export const extraOrders: Feature = {
  on: ({ form: { positionManagement } }) =>
    positionManagement.gridTrading.enabled || positionManagement.hedging.enabled,
  title: 'GRID AND HEDGE ORDERS',
  functions: (c) => fill(template, { opened: c.at('extraOrderOpened') }),
  steps: { refresh: always('ForgetClosedOrders();') },
};
