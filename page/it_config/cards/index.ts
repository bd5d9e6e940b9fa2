import { v3 } from './v3';
import { v4 } from './v4';
import { v5 } from './v5';
import { v6p } from './v6p';
import { v7 } from './v7';

export const CARDS = [v3, v4, v5, v6p, v7];
