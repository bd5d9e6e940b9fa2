/** The Virar Intelligence page's settings, read afresh by whoever asks. */
import { byId } from '../base/dom';
import { publish } from '../base/publish';
import { follow } from '../custom_build/follow';
import { buildBrainV4MQL, type VirarConfig } from '../ea_codegen/virar_module/index';
import type { TickId } from '../strategy/all_controls';
import { numberOf } from '../strategy/read_controls';

declare global {
  interface PageNames {
    getBrainV4Config: () => VirarConfig;
    buildBrainV4MQL: typeof buildBrainV4MQL;
    toggleBrainV4Switch: () => void;
    /** Whether a tick box and the switch that shows it are on. When they disagree, they count as on. */
    getToggleStateOR: (checkboxId: string, switchId?: string) => boolean;
  }
}

function getToggleStateOR(checkboxId: string, switchId = ''): boolean {
  const box = byId<HTMLInputElement>(checkboxId)?.checked;
  const shown = byId(switchId)?.classList.contains('on');
  if (box !== undefined && shown !== undefined && box !== shown)
    console.warn(`[brain_modules] ${checkboxId} is ${box}, but ${switchId} is ${shown}: both count as on`);
  return box === undefined && shown === undefined ? true : Boolean(box || shown);
}

const isOn = (id: TickId): boolean => byId<HTMLInputElement>(id)?.checked ?? true;

const getBrainV4Config = (): VirarConfig => ({
  enabled: getToggleStateOR('enableBrainV4', 'sw-brainv4'),
  customerId: window.ULVR?.session?.customerId ?? '',
  interval: numberOf('b4-interval'),
  warmup: numberOf('b4-warmup'),
  min_confidence: numberOf('b4-min-conf'),
  dd_threshold: numberOf('b4-dd-thresh'),
  apply_lot: isOn('b4-apply-lot'),
  apply_sl: isOn('b4-apply-sl'),
  apply_tp: isOn('b4-apply-tp'),
  block_events: isOn('b4-block-events'),
  dd_protect: isOn('b4-dd-protect'),
  log_journal: isOn('b4-log-journal'),
});

function toggleBrainV4Switch(): void {
  const box = byId<HTMLInputElement>('enableBrainV4');
  if (!box || !byId('sw-brainv4')) return;
  box.checked = !box.checked;
  follow();
}

export const loadConfig = (): void =>
  publish({ getBrainV4Config, buildBrainV4MQL, toggleBrainV4Switch, getToggleStateOR });
