import { analyser } from './analyser';
import { appGuide } from './gapp';
import { generator } from './generator';
import { installationGuide } from './ginstall';
import { seatGuide } from './gseat';
import { intelligentTrading } from './it';
import type { ManualSet, SetId } from './set';

/** The six manuals, in the order of their buttons. */
export const SETS: readonly ManualSet[] = [
  generator,
  intelligentTrading,
  analyser,
  installationGuide,
  appGuide,
  seatGuide,
];

/** The short manuals. */
export const GUIDES: readonly SetId[] = ['ginstall', 'gapp', 'gseat'];
