import type { Feature } from '../base/feature';
import { ask } from './ask';
import { help } from './help';

export const helpSupport: Feature[] = [help, ask];
