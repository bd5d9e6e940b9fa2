const EXIT = ['buyExitManual', 'sellExitManual'];
const ENTRY = ['buyEntryManual', 'sellEntryManual'];
const PRE_TRADE = 'manualPreTrade';

/** What a snippet decides, or else reads, and the boxes where that works: the first that fits counts. */
const WORKS_IN: [decides: RegExp, boxes: string[]][] = [
  [/exitSignal/, EXIT],
  [/orderType/, [PRE_TRADE]],
  [/buySignal = false[\s\S]*sellSignal = false/, [...ENTRY, PRE_TRADE]],
  [/buySignal = false/, ['buyEntryManual', PRE_TRADE]],
  [/sellSignal = false/, ['sellEntryManual', PRE_TRADE]],
  [/PositionGet/, EXIT],
  [/^/, [...ENTRY, ...EXIT, PRE_TRADE]],
];

/** The global variables take declarations only, which no snippet has. */
export const boxesFor = (code: string): readonly string[] => WORKS_IN.find(([decides]) => decides.test(code))![1];
