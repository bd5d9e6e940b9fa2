/** The whole strategy of the forms as one document: writing it, and reading it back from a file. */

import { byId } from '../base/dom';
import { publish } from '../base/publish';
import { saveFile } from '../base/save_file';
import { STANDARD_LISTS } from '../strategy/condition_choices';
import { AI, BRAIN, FILE } from '../strategy/file_keys';
import { readConditions } from '../strategy/read_conditions';
import { applyConfig } from './config_apply';

export type ConfigDocument = Record<string, any>;

declare global {
  interface PageNames {
    /** Saves the configuration file, or only returns the document. */
    exportConfig: (options?: { noDownload?: boolean }) => ConfigDocument | undefined;
    importConfig: () => void;
  }
}

const section = (name: keyof typeof FILE): Record<string, unknown> =>
  Object.fromEntries(FILE[name].map(({ key, read }) => [key, read()]));

function writeDocument(): ConfigDocument {
  return {
    _version: 2,
    timestamp: new Date().toISOString(),
    basic: section('basic'),
    indicators: section('indicators'),
    conditions: Object.fromEntries(STANDARD_LISTS.map((list) => [list, readConditions(list)])),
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
