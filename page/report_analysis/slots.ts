/** Up to four backtests kept side by side. The active one fills `SA`, and with it every other report page. */

import { byId, setMarkup } from '../base/dom';
import { html } from '../base/html';
import { publish } from '../base/publish';
import { emptyAnalysis, tellFollowers } from './state';
import type { Slot, Snapshot } from './types';

declare global {
  interface PageNames {
    saveCurrentToSlot: (name: string) => void;
    switchSlot: (index: number) => void;
    cmpAddSlotFromFile: (file?: File) => Promise<void>;
    cmpRemoveSlot: (index: number) => void;
    cmpClearAllSlots: () => void;
    _snapshotCurrent: () => Slot;
    _restoreFromSlot: (slot: Slot) => void;
  }
}

const MOST_SLOTS = 4;

/** The lists and records are copied, so that a later load cannot change what a slot holds; trades are shared. */
const copyOf = (from: Snapshot): Snapshot => ({
  trades: [...from.trades],
  settings: { ...from.settings },
  summary: { ...from.summary },
  mql: { ...from.mql },
  mqlSource: from.mqlSource,
  mqlFileName: from.mqlFileName,
  mqlConfirmed: from.mqlConfirmed,
  brain: from.brain,
  _parseWarnings: from._parseWarnings,
});

function detectHeldSource() {
  try {
    return window.SA.mqlSource ? window.detectBrain(window.SA.mqlSource) : null;
  } catch {
    return null;
  }
}

/** A load of the same name takes its old place; with four others, the active one makes room. */
function saveCurrentToSlot(name: string): void {
  const { SA } = window;
  SA._loadedFileName = name;
  SA.brain = detectHeldSource();
  const slot = window._snapshotCurrent();
  const same = SA.slots.findIndex((other) => other.name === slot.name);
  if (same >= 0) SA.activeSlot = same;
  else if (SA.slots.length < MOST_SLOTS) SA.activeSlot = SA.slots.length;
  SA.slots[SA.activeSlot] = slot;
  window.renderBrainCard();
}

const _snapshotCurrent = (): Slot => ({ name: window.SA._loadedFileName || 'Backtest', ...copyOf(window.SA) });

const _restoreFromSlot = (slot: Slot): void =>
  void Object.assign(window.SA, copyOf(slot), { _loadedFileName: slot.name, loaded: true });

/** Puts the active slot on display, in the tools too: what they worked out belongs to another report. */
function showActiveSlot(): void {
  const { SA } = window;
  window._restoreFromSlot(SA.slots[SA.activeSlot]!);
  try {
    tellFollowers('switched');
    window.buildAllViews();
  } catch (error) {
    console.error('switchSlot rebuild:', error);
  }
  window.cmpRender();
}

function switchSlot(index: number): void {
  const slot = window.SA.slots[index];
  if (!slot) return;
  window.SA.activeSlot = index;
  showActiveSlot();
  window.toast(`🔄 Switched to Slot ${index + 1}: ${slot.name}`, 'gr');
}

function emptySlots(): void {
  Object.assign(window.SA, emptyAnalysis(), { mql: window.SA.mql, slots: [], activeSlot: 0 });
  window.cmpRender();
}

function cmpRemoveSlot(index: number): void {
  const { SA } = window;
  if (!SA.slots[index]) return;
  showAddStatus('');
  SA.slots.splice(index, 1);
  if (index < SA.activeSlot) SA.activeSlot--;
  SA.activeSlot = Math.max(0, Math.min(SA.activeSlot, SA.slots.length - 1));
  if (!SA.slots.length) emptySlots();
  else if (SA.loaded) showActiveSlot();
  else window.cmpRender();
}

function cmpClearAllSlots(): void {
  if (!window.SA.slots.length || !confirm('Clear all loaded backtest slots? This cannot be undone.')) return;
  showAddStatus('');
  emptySlots();
  window.toast('🗑️ All slots cleared', 'gr');
}

function showAddStatus(text: string, tone = ''): void {
  const line = byId('cmp-add-status');
  if (line) setMarkup(line, html`<span class="${tone}">${text}</span>`);
}

/** Files that still load have no slot yet, but will need one. */
let adding = 0;

async function cmpAddSlotFromFile(file?: File): Promise<void> {
  if (!file) return;
  if (window.SA.slots.length + adding >= MOST_SLOTS) {
    showAddStatus('⚠️ All 4 slots full. Clear or remove a slot first.', 'tone-red');
    return;
  }
  showAddStatus(`⏳ Loading ${file.name}…`);
  adding++;
  const outcome = await window.processFile(file);
  adding--;
  if (outcome.ok) showAddStatus(`✅ Added ${file.name} to Slot ${window.SA.activeSlot + 1}`, 'tone-green');
  else showAddStatus(outcome.error, 'tone-red');
  window.cmpRender();
}

export const startSlots = (): void =>
  publish({
    saveCurrentToSlot,
    switchSlot,
    cmpAddSlotFromFile,
    cmpRemoveSlot,
    cmpClearAllSlots,
    _snapshotCurrent,
    _restoreFromSlot,
  });
