/** The whole strategy of the forms as one document: writing it, and reading it back from a file. */

import { byId } from '../base/dom';
import { publish } from '../base/publish';
import { saveFile } from '../base/save_file';
import { STANDARD_LISTS } from '../strategy/condition_choices';
import { AI, BRAIN, FILE, type Reading, type Section } from '../strategy/file_keys';
import { PATTERNS } from '../strategy/patterns';
import * as read from '../strategy/readings';
import { applyConfig } from './config_apply';

export type ConfigDocument = Record<string, any>;

declare global {
  interface PageNames {
    /** Saves the configuration file, or only returns the document. */
    exportConfig: (options?: { noDownload?: boolean }) => ConfigDocument | undefined;
    importConfig: () => void;
  }
}

const READ: Record<Reading, (id: string) => string | boolean | number> = {
  text: read.text,
  tick: read.on,
  number: read.number,
  whole: read.whole,
};

const LISTS = {
  patterns: () =>
    PATTERNS.filter(({ tick }) => read.on(tick)).map(({ name, timeframe }) => ({
      p: name,
      tf: read.text(timeframe) || 'M30',
    })),
  buyTiers: () => window.gridGetTiers('buy'),
  sellTiers: () => window.gridGetTiers('sell'),
};

const section = (name: keyof typeof FILE) =>
  Object.fromEntries(
    (FILE[name] as Section).map((row) => [row[0], row[1] === 'list' ? LISTS[row[0]]() : READ[row[1]](row[2])]),
  );

function writeDocument(): ConfigDocument {
  const basic = section('basic');
  return {
    _version: 2,
    timestamp: new Date().toISOString(),
    basic: { ...basic, sizingMode: basic.sizingMode || 'risk' },
    indicators: section('indicators'),
    conditions: Object.fromEntries(STANDARD_LISTS.map((list) => [list, window.readConditions(list)])),
    manual: section('manual'),
    candle: section('candle'),
    time: section('time'),
    risk: section('risk'),
    tradeManagement: section('tradeManagement'),
    positions: section('positions'),
    hedging: section('hedging'),
    ai: AI,
    brain: BRAIN,
  };
}

function exportConfig({ noDownload = false } = {}): ConfigDocument | undefined {
  const document = writeDocument();
  if (noDownload) return document;
  saveFile('ulvren-config.json', new Blob([JSON.stringify(document, null, 2)], { type: 'application/json' }));
  window.showToast(`Config exported: ${Object.keys(document).length} sections`, 'gr');
  return undefined;
}

async function importFile(file: File): Promise<void> {
  try {
    window.applyConfig(JSON.parse(await file.text()));
    window.showToast('Config imported successfully', 'gr');
  } catch (error) {
    console.error('Import error:', error);
    window.showToast(`❌ Invalid config file: ${(error as Error).message}`, 'rd');
  }
}

export function loadConfigFile(): void {
  const chooser = byId<HTMLInputElement>('configFile');
  chooser?.addEventListener('change', () => {
    const file = chooser.files?.[0];
    if (file) void importFile(file);
    // Without this the same file could not be chosen twice.
    chooser.value = '';
  });
  publish({ exportConfig, importConfig: () => chooser?.click(), applyConfig });
}
