import { build } from 'esbuild';
import type { Page } from 'playwright-core';

const scripts = new Map<string, Promise<string>>();

const bundled = (name: string, file: string): Promise<string> =>
  build({
    entryPoints: [file],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: name,
    loader: { '.mqh': 'text' },
  }).then(({ outputFiles }) => outputFiles[0]!.text);

/** Gives the page a module's exports as `window[name]`: what the application imports has no name there. */
export async function addModule(page: Page, name: string, file: string): Promise<void> {
  if (!scripts.has(file)) scripts.set(file, bundled(name, file));
  await page.addScriptTag({ content: await scripts.get(file)! });
}
