import type { VirarConfig } from '../../../strategy/read_virar';
import { buildBrainV4MQL } from '..';

/** What a fresh page says, with somebody signed in. */
export const FRESH_VIRAR: VirarConfig = {
  enabled: true,
  customerId: 'C-1001',
  interval: 60,
  warmup: 30,
  min_confidence: 25,
  dd_threshold: 5,
  apply_lot: true,
  apply_sl: true,
  apply_tp: true,
  block_events: true,
  dd_protect: true,
  log_journal: true,
};

export const virarModule = (changes: Partial<VirarConfig> = {}): string =>
  buildBrainV4MQL({ ...FRESH_VIRAR, ...changes });
