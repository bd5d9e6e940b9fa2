import type { Feature } from '../feature';
import { fill } from '../mql';
import template from './close_all.mqh';
import { fridayClose } from './friday_close';
import { riskProtection } from './risk_protection';

/** Shared by everything that closes the whole book. */
export const closeAll: Feature = {
  on: (c) => riskProtection.on!(c) || fridayClose.on!(c),
  title: 'CLOSE EVERYTHING',
  functions: (c) => fill(template, { allClosed: c.at('allClosed') }),
};
