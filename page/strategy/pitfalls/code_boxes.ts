import { CODE_BOXES, CONTROLS, type CodeId } from '../all_controls';
import type { Strategy } from '../read_strategy';
import { hasCode } from '../trader_code';

/** The boxes that hold MQL5, the trader's own or what came with a file. */
export const boxesWithCode = (strategy: Pick<Strategy, CodeId>): CodeId[] =>
  CODE_BOXES.filter((id) => hasCode(strategy[id]));

/** "Pre-Trade Check", without what its caption says in brackets. */
export const boxName = (id: CodeId): string => CONTROLS[id].label.replace(/ \([^)]*\)$/, '');
