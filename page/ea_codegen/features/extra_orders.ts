import { always, type Feature } from '../feature';
import { fill } from '../mql';
import template from './extra_orders.mqh';
import { hedgeBasics } from './hedge_basics';

/** The orders beside the entries that signals open: grid levels and hedges. */
export const extraOrders: Feature = {
  on: (c) => c.form.positionManagement.gridTrading.enabled || hedgeBasics.on!(c),
  title: 'GRID AND HEDGE ORDERS',
  functions: (c) => fill(template, { opened: c.at('extraOrderOpened') }),
  steps: {
    refresh: always('FollowExtraOrders();'),
    allClosed: always('DropUnlistedOrders();'),
    forget: always('ArrayResize(extraOrders, 0);'),
  },
};
