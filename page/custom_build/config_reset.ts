import { showSource } from '../base/code';
import { byId } from '../base/dom';
import { type Hookable, hookable } from '../base/hookable';
import { publish } from '../base/publish';
import { CONTROLS, type TickId } from '../strategy/all_controls';
import { CONDITION_LISTS, type ListKey } from '../strategy/condition_choices';
import { INDICATORS } from '../strategy/indicators';
import { SLOTS } from '../strategy/slot_fields';
import { clearConditions } from './condition_rows';
import { writeControl } from './config_apply';
import { formsAreSaved } from './config_document';
import { follow } from './follow';
import { clearTimeWindows } from './time_windows';

declare global {
  interface PageNames {
    /** Asks first, in one go: hooks run once the forms are as they will stay. */
    resetAllConfig: Hookable<() => void>;
  }
}

const QUESTION = `⚠️ Reset ALL settings to defaults?

This will clear all conditions, indicators, risk settings, Engine (IT) configuration, AND the loaded Analyser report. This cannot be undone.`;

/** These go back to what the page opened with. Sizing, periods, grid rows and the values behind the switches stay. */
const VALUES = [
  'symbol',
  'lotSize',
  'magicNumber',
  'eaSlug',
  'tradeDirection',
  'buyTakeProfit',
  'sellTakeProfit',
  'buyStopLoss',
  'sellStopLoss',
  'manualGlobalVars',
  'manualOnInit',
  'manualPreTrade',
  'manualOnDeinit',
  'buyEntryManual',
  'sellEntryManual',
  'buyExitManual',
  'sellExitManual',
  // Days and sessions have no switch above them: those of an old strategy would keep the next one from trading.
  ...(['tradeMonday', 'tradeTuesday', 'tradeWednesday', 'tradeThursday', 'tradeFriday'] as const),
  ...(['tradeSaturday', 'tradeSunday'] as const),
  ...(['tradeTokyoSession', 'tradeLondonSession', 'tradeNewYorkSession'] as const),
  ...(['tokyoAction', 'londonAction', 'newYorkAction'] as const),
] as const;
const TICKED: readonly TickId[] = ['useBuyTP', 'useBuySL', 'useSellTP', 'useSellSL'];
const UNTICKED: readonly TickId[] = [
  'enableMaxDrawdown',
  'enableMaxDailyLoss',
  'enableMaxConsecutiveLosses',
  'enableMaxWeeklyLoss',
  'enableStopOnProfit',
  'enableMaxPositions',
  'enableGridTrading',
  'enableHedging',
  'enableHedgeExit',
  'avoidNews',
  'useCandles',
  'enableCandleMonitoring',
  'closeFridayPositions',
  'enableBreakEven',
  'enableTrailingStop',
  'enableBuyMaxHold',
  'enableGridExposureCap',
  ...INDICATORS.map(({ tick }) => tick),
  ...SLOTS.map((slot) => `ci-${slot}-enabled` as const),
];

/** Other features' parts of the reset: one that fails holds nothing up. */
function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.error('[custom_build] a part of the reset failed', error);
  }
}

function setTick(id: TickId, on: boolean): void {
  const box = byId<HTMLInputElement>(id);
  if (!box || box.checked === on) return;
  box.checked = on;
  box.dispatchEvent(new Event('change', { bubbles: true }));
}

function resetAllConfig(): void {
  if (!confirm(QUESTION)) return;
  attempt(() => window.resetEngineConfig?.());
  attempt(() => window.resetAnalyser?.(true, true));
  for (const id of VALUES) {
    const row = CONTROLS[id];
    writeControl(id, 'on' in row ? row.on : 'value' in row ? row.value : '');
  }
  for (const id of TICKED) setTick(id, true);
  for (const id of UNTICKED) setTick(id, false);
  for (const list of Object.keys(CONDITION_LISTS) as ListKey[]) clearConditions(list);
  clearTimeWindows();
  showSource('output', '');
  attempt(() => window.clearCodeAnalyser());
  follow();
  formsAreSaved();
  window.showToast('✅ All settings reset to defaults', 'gr');
}

export const loadConfigReset = (): void => publish({ resetAllConfig: hookable(resetAllConfig) });
