const EXIT = ['buyExitManual', 'sellExitManual'];
const ENTRY = ['buyEntryManual', 'sellEntryManual'];
const PRE_TRADE = 'manualPreTrade';

/** In the code of one side it would let the other side's entries go on. */
const STOPS_BOTH = /buySignal = false[\s\S]*sellSignal = false/;

/** What a snippet decides, or else reads, and the boxes where that works: the first that fits counts. */
const WORKS_IN: [decides: RegExp, boxes: string[]][] = [
  [/exitSignal/, EXIT],
  [/orderType/, [PRE_TRADE]],
  [STOPS_BOTH, [PRE_TRADE]],
  [/buySignal = false/, ['buyEntryManual', PRE_TRADE]],
  [/sellSignal = false/, ['sellEntryManual', PRE_TRADE]],
  [/PositionGet/, EXIT],
  [/^/, [...ENTRY, ...EXIT, PRE_TRADE]],
];

/** The global variables take declarations only, which no snippet has. */
export const boxesFor = (code: string): readonly string[] => WORKS_IN.find(([decides]) => decides.test(code))![1];

/** Why a snippet is not offered for a box. */
export function whyNotIn(box: string, code: string): string {
  if (!ENTRY.includes(box) || !STOPS_BOTH.test(code)) return 'This template has no effect here.';
  return `Here this template holds back ${box === 'buyEntryManual' ? 'BUYs' : 'SELLs'} only.`;
}
