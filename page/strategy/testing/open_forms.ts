import { join } from 'node:path';
import { build } from 'esbuild';
import type { Page } from 'playwright-core';
import { openPage, type PageOptions } from '../../../tools/testing/browser';
import type * as reader from '../read_strategy';

declare global {
  interface Window {
    /** What generator and Lab import; the page has no name for it. */
    forms: typeof reader;
  }
}

const script = build({
  entryPoints: [join(import.meta.dirname, '../read_strategy.ts')],
  bundle: true,
  write: false,
  format: 'iife',
  globalName: 'forms',
}).then(({ outputFiles }) => outputFiles[0]!.text);

/** The real page, in which `window.forms.readStrategy()` answers what its forms say. */
export async function openForms(options?: PageOptions): Promise<Page> {
  const page = await openPage(options);
  await page.addScriptTag({ content: await script });
  return page;
}
