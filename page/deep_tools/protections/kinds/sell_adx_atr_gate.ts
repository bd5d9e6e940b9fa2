import { fillTemplate } from '../../../ea_codegen/mql';
import { headerStart } from '../../../mql_tools/source/changes/places';
import type { Insertion } from '../../source/changed_source';
import type { Expert } from '../../source/expert';
import type { Protection } from '../protection';
import code from './sell_adx_atr_gate.mqh';
import { sellEntryPlace } from './sell_entry';
import cleanup from './sell_gate_deinit.mqh';
import start from './sell_gate_init.mqh';

/** An `OnInit` that returns nothing cannot refuse to start: it ends the Expert Advisor. */
const GIVE_UP = { int: 'return INIT_FAILED;', void: 'ExpertRemove();\nreturn;' };

function insertions(expert: Expert): Insertion[] | string {
  const { source, symbol, isOwn } = expert;
  const entry = sellEntryPlace(expert);
  if (typeof entry === 'string') return entry;
  // Sources of this application start in StartProgram. There, a start that fails does not remove the program while the
  // trader looks at another account.
  const init = (isOwn && source.body('StartProgram')) || source.body('OnInit');
  const deinit = source.body('OnDeinit');
  if (!init) return 'the source has no OnInit function of its own';
  const type = /^void\b/.test(source.code.slice(headerStart(source, init))) ? 'void' : 'int';
  return [
    { at: init.start, lines: fillTemplate(start, { symbol, giveUp: GIVE_UP[type] }).trimEnd() },
    ...(deinit ? [{ at: deinit.start, lines: cleanup.trimEnd() }] : []),
    { at: entry, lines: '   if(!g_bp_sellGate) return;  // [BLUEPRINT] SELL gate (ADX + ATR)' },
  ];
}

export const sellAdxAtrGate: Protection = {
  id: 'sell_adx_atr_gate',
  priority: 'high',
  category: 'Entry Filter — SELL Only',
  offered: (expert, { profile }) =>
    profile.sells.length > 0 && !expert.mentions('ADXSellGate', 'ATRSellGate', 'BP_SellGatesOK', 'g_bp_adxHandle'),
  card: (_, { shape }) => ({
    title: 'SELL Entry Gates — ADX(14) ≥ 20 + ATR Volatility Filter',
    desc: 'Block SELL entries when trend momentum (ADX) is too weak or volatility (ATR) is below the recent average. BUY logic is completely untouched.',
    impact: 'SELL-side signal quality improvement — preserves all BUY logic exactly',
    note: shape.hasGrid
      ? 'Applied to new SELL entries only — existing grid SELL management preserved'
      : shape.hasBrain
        ? 'Safe — Virar manages open positions; this gate controls new SELL entries only'
        : shape.hasHedge
          ? 'Hedge SELL entries bypass this gate (comment identifies them)'
          : undefined,
  }),
  group: 'SELL Entry Gates',
  inputs: () => [
    { type: 'bool', name: 'UseADXSellGate', value: 'true', caption: 'Require minimum ADX before SELL' },
    { type: 'int', name: 'ADXSellGate_Period', value: '14', caption: 'ADX period (H1)' },
    { type: 'double', name: 'ADXSellGate_MinLevel', value: '20.0', caption: 'Minimum ADX level for SELL entry' },
    { type: 'bool', name: 'UseATRSellGate', value: 'true', caption: 'Require ATR > long-term average' },
    { type: 'int', name: 'ATRSellGate_Period', value: '14', caption: 'ATR period (H1)' },
    { type: 'int', name: 'ATRSellGate_SMAPeriod', value: '20', caption: 'ATR comparison period (H1)' },
    { type: 'double', name: 'ATRSellGate_MinRatio', value: '0.80', caption: 'ATR(14) must be >= this × ATR(20)' },
  ],
  variables: `// [BLUEPRINT] SELL gate indicator handles
int g_bp_adxHandle = INVALID_HANDLE;
int g_bp_atrHandle = INVALID_HANDLE;
int g_bp_atrSMAHandle = INVALID_HANDLE;
bool g_bp_sellGate = true;`,
  code,
  call: 'g_bp_sellGate = BP_SellGatesOK();  // [BLUEPRINT] evaluate SELL entry gates',
  insertions,
  gatesOrders: true,
  watchesChart: true,
};
