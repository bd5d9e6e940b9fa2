import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { reopenPage } from '../../../tools/testing/browser';
import { addModule } from '../../../tools/testing/page_module';
import type * as reader from '../read_strategy';

declare global {
  interface Window {
    forms: typeof reader;
  }
}

/** The real page, in which `window.forms.readStrategy()` answers what its forms say. */
export async function openForms(): Promise<Page> {
  const page = await reopenPage();
  await addModule(page, 'forms', join(import.meta.dirname, '../read_strategy.ts'));
  return page;
}
