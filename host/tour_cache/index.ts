import { join } from 'node:path';
import { app } from 'electron';
import { answer } from '../../bridge/host';
import { PRODUCT } from '../../bridge/product';
import { createTourCache } from './tour_cache';

export function qvRegisterTourIpc(): void {
  const base = `${PRODUCT.documentation}/tours/`;
  answer('qvTours', createTourCache({ base, folder: join(app.getPath('userData'), 'tours') }));
}
