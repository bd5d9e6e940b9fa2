import { always, type Feature } from '../../feature';
import functions from './orders.mqh';

/** How every other feature finds its positions and trades. */
export const orders: Feature = { title: 'ORDERS', functions: always(functions) };
