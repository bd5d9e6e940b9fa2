/** Writes a configuration document into the forms. */
import { byId } from '../base/dom';
import { type Hookable, hookable } from '../base/hookable';
import { STANDARD_LISTS } from '../strategy/condition_choices';
import { FILE, NEEDS } from '../strategy/file_keys';
import { PATTERNS } from '../strategy/patterns';
import { SIDES } from '../strategy/records';
import { fillConditions } from './condition_rows';
import { follow } from './follow';
import { emptyGrid, fillGrid } from './grid';
import { followLossMode } from './hedge_texts';

declare global {
  interface PageNames {
    /** Fails, before it changes anything, when the document has the wrong shape. */
    applyConfig: Hookable<(document: unknown) => void>;
  }
}

type Part = Record<string, unknown>;

const isRecord = (value: unknown): value is Part =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Fails on a document that cannot be applied whole, before a control has changed. */
function check(document: unknown): asserts document is Record<string, Part | null | undefined> {
  if (!isRecord(document)) throw new Error('it holds no configuration');
  for (const name of [...Object.keys(FILE), 'conditions'])
    if (!isRecord(document[name] ?? {})) throw new Error(`"${name}" is not a section`);
  const checkList = (section: string, name: string, isEntry: (entry: unknown) => boolean) => {
    const list = (document[section] as Part | undefined)?.[name] ?? [];
    if (!Array.isArray(list)) throw new Error(`"${name}" is not a list`);
    const odd = list.findIndex((entry) => !isEntry(entry));
    if (odd >= 0) throw new Error(`entry ${odd + 1} of "${name}" cannot be read`);
  };
  for (const name of STANDARD_LISTS) checkList('conditions', name, isRecord);
  for (const side of SIDES) checkList('positions', `${side}Tiers`, isRecord);
  checkList('candle', 'patterns', (entry) => typeof entry === 'string' || isRecord(entry));
}

const given = (value: unknown) => value !== undefined && value !== null && value !== '';

/** A missing or empty value leaves its control as it is; `emptyToo` lets an empty text through. */
function writeSection(name: keyof typeof FILE, section: Part | null | undefined, emptyToo = false): void {
  const values = section ?? {};
  for (const { key, control: id } of FILE[name]) {
    const value = values[key];
    const control = id && byId<HTMLInputElement>(id);
    if (!control || (NEEDS[key] && !(NEEDS[key] in values))) continue;
    if (control.type !== 'checkbox') {
      if (given(value) || (emptyToo && value === '')) control.value = String(value);
    } else if (value !== undefined) control.checked = Boolean(value);
  }
}

/** The earlier layout has these values at the top of the document. */
function writeBasic(document: Record<string, unknown>): void {
  const basic = (document.basic ?? document) as Part;
  const values: Part = { ...basic, riskPerTradePct: basic.riskPerTradePct ?? 0 };
  for (const key of ['symbol', 'lotSize', 'magicNumber', 'eaSlug', 'tradeDirection'])
    if (!given(values[key])) values[key] = document[key];
  writeSection('basic', values);
  const sizedByRisk = Number.parseFloat(String(values.riskPerTradePct)) > 0;
  window.setSizingMode(given(values.sizingMode) ? String(values.sizingMode) : sizedByRisk ? 'risk' : 'fixed');
}

/** An entry is a pattern's name, or its name with a timeframe. Patterns that the list lacks go off. */
function writePatterns(entries: (string | Part)[] = []): void {
  const timeframes = new Map(
    entries.map((entry) => (typeof entry === 'string' ? [entry, 'M30'] : [entry.p, entry.tf || 'M30'])),
  );
  for (const { name, tick, timeframe } of PATTERNS) {
    byId<HTMLInputElement>(tick)!.checked = timeframes.has(name);
    if (timeframes.has(name)) byId<HTMLSelectElement>(timeframe)!.value = String(timeframes.get(name));
  }
}

function apply(document: unknown): void {
  check(document);
  // Only since version 2 an empty list or text says that the strategy has none.
  const emptyCounts = (document._version as unknown) === 2;
  writeBasic(document);
  writeSection('indicators', document.indicators);
  for (const name of STANDARD_LISTS) {
    const records = document.conditions?.[name] as Part[] | null | undefined;
    if (records && (records.length || emptyCounts)) fillConditions(name, records);
  }
  writeSection('manual', document.manual, emptyCounts);
  writeSection('candle', document.candle);
  writePatterns((document.candle?.patterns as Part[] | null) ?? []);
  for (const name of ['time', 'risk', 'tradeManagement', 'positions', 'hedging'] as const)
    writeSection(name, document[name]);
  for (const side of SIDES) {
    const tiers = document.positions?.[`${side}Tiers`] as Part[] | null | undefined;
    if (tiers?.length) fillGrid(side, tiers);
    else if (tiers && emptyCounts) emptyGrid(side);
    if (given(document.hedging?.[`${side}LossMode`])) followLossMode(side);
  }
  follow();
}

export const applyConfig = hookable(apply);
