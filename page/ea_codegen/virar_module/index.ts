import { PRODUCT } from '../../../bridge/product';
import type { VirarConfig } from '../../strategy/read_virar';
import { fillTemplate, inputGroup, inputLine, literal } from '../mql';
import entries from './entries.mqh';
import head from './head.mqh';
import outcome from './outcome.mqh';
import reply from './reply.mqh';
import synthesis from './synthesis.mqh';
import tradeState from './trade_state.mqh';

/** The first words of an input in MetaTrader 5's list. The page names them, so that the trader finds this input. */
export const REPORTING = 'Virar: send every closed trade';

const SERVICE = literal(PRODUCT.buildService);

/** What the trader can change in the terminal. */
const inputs = (config: VirarConfig): string =>
  [
    inputGroup('VODOZEVA ZAVUZ v4.0'),
    inputLine('bool', 'Brain_Enable', true, 'Virar: on'),
    inputLine(
      'int',
      'Brain_SynthesisInterval',
      config.interval || 60,
      'Virar: seconds between two requests for its view',
    ),
    inputLine(
      'int',
      'Brain_WarmupMinutes',
      config.warmup || 30,
      'Virar: minutes after the start before its view counts',
    ),
    inputLine('bool', 'Brain_ApplyLotMult', config.apply_lot !== false, 'Virar: scale the lot'),
    inputLine('bool', 'Brain_ApplySLMult', config.apply_sl !== false, 'Virar: scale the distance of the stop loss'),
    inputLine('bool', 'Brain_ApplyTPMult', config.apply_tp !== false, 'Virar: scale the distance of the take profit'),
    inputLine(
      'bool',
      'Brain_BlockOnEvents',
      config.block_events !== false,
      'Virar: no new positions around major events',
    ),
    inputLine('bool', 'Brain_DrawdownProtect', config.dd_protect !== false, 'Virar: smaller lots during a drawdown'),
    inputLine(
      'double',
      'Brain_DDThreshPct',
      config.dd_threshold || 5,
      'Virar: drawdown from which on lots get smaller, in %',
    ),
    inputLine('bool', 'Brain_LogJournal', config.log_journal !== false, 'Virar: write to the journal'),
    inputLine('string', 'Brain_WorkerURL', SERVICE, 'Virar: address of its service, to be allowed in the options'),
    inputLine('bool', 'Brain_EnableGate5', true, 'Virar: smaller lots for trades against its market bias'),
    inputLine('double', 'Brain_DirectionalBiasReduction', 0.5, 'Virar: factor for such lots (0.5 = half)'),
    inputLine(
      'bool',
      'Brain_AllowOutcomeReporting',
      true,
      `${REPORTING} of this account with your customer id, to improve signal calibration (false = opt out)`,
    ),
    inputLine(
      'bool',
      'Brain_AllowMicroLot',
      true,
      'Virar: a scaled lot below 0.01 becomes 0.01 (true) or the trade is skipped',
    ),
  ].join('\n');

/** The module as a part of the Expert Advisor. It calls functions of the rest, so it does not compile alone. */
export function buildBrainV4MQL(config: VirarConfig): string {
  if (!config.enabled) return '';
  const start = fillTemplate(head, {
    address: PRODUCT.buildService,
    key: literal(config.customerId),
    inputs: inputs(config),
  });
  return [start, synthesis, reply, entries, tradeState, outcome].map((part) => part.trim()).join('\n\n');
}
