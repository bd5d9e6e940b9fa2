import type { Endpoint } from '../reply';
import { builds } from './builds';
import { flags } from './flags';
import { help } from './help';
import { home } from './home';
import { lab } from './lab';
import { newsCalendar } from './news_calendar';
import { notify } from './notify';
import { tours } from './tours';
import { virar } from './virar';

export const ENDPOINTS: Endpoint[] = [home, flags, newsCalendar, tours, lab, builds, notify, virar, help];
