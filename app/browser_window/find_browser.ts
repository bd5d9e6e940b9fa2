import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const { env } = process;

/** Where each system keeps its browsers: folders and the programs in them, the preferred ones first. */
const PLACES: Record<string, { folders: (string | undefined)[]; programs: string[] }> = {
  win32: {
    folders: [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA],
    programs: ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'],
  },
  darwin: {
    folders: ['/Applications', join(env.HOME ?? '', 'Applications')],
    programs: ['Google Chrome', 'Microsoft Edge', 'Chromium'].map((name) => `${name}.app/Contents/MacOS/${name}`),
  },
  linux: {
    folders: (env.PATH ?? '').split(delimiter),
    programs: ['chromium', 'google-chrome', 'google-chrome-stable', 'microsoft-edge', 'chromium-browser'],
  },
};

/** Debian's Chromium that draws no windows: it opens a page with a third of the work. */
const WINDOWLESS = 'chromium-headless-shell';

/** CHROME_PATH, else the first Chromium, Chrome or Edge in a usual place; `windowless` prefers one without windows. */
export function findBrowser({ windowless = false } = {}): string | undefined {
  if (env.CHROME_PATH) return existsSync(env.CHROME_PATH) ? env.CHROME_PATH : undefined;
  const { folders, programs } = PLACES[process.platform] ?? PLACES.linux!;
  return [...(windowless ? [WINDOWLESS] : []), ...programs]
    .flatMap((program) => folders.filter(Boolean).map((folder) => join(folder!, program)))
    .find((file) => existsSync(file));
}
