import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';

test('at an update on Windows only what Setup has brought goes, without the price files in Data', async (t) => {
  const { default: config } = await import(new URL('config.mjs', import.meta.url).href);
  const output = mkdtempSync(join(tmpdir(), 'package-'));
  t.after(() => rmSync(output, { recursive: true }));
  const appOutDir = join(output, 'win-unpacked');
  mkdirSync(join(appOutDir, 'locales'), { recursive: true });
  for (const file of ['program.exe', 'locales/de.pak']) writeFileSync(join(appOutDir, file), '');
  config.afterPack({ appOutDir, electronPlatformName: 'win32' });
  assert.deepEqual(readFileSync(join(output, 'removal.nsh'), 'utf8').trim().split('\n').sort(), [
    'Delete "$INSTDIR\\locales\\de.pak"',
    'Delete "$INSTDIR\\program.exe"',
    'RMDir "$INSTDIR\\locales"',
  ]);
});
