import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';

/** Packs a program of two files. Returns the folder for what is made of it, and what lies beside the program. */
async function pack(t: TestContext, electronPlatformName: string) {
  const { default: config } = await import(new URL('config.mjs', import.meta.url).href);
  const output = mkdtempSync(join(tmpdir(), 'package-'));
  t.after(() => rmSync(output, { recursive: true }));
  const appOutDir = join(output, 'unpacked');
  mkdirSync(join(appOutDir, 'locales'), { recursive: true });
  for (const file of ['program.exe', 'locales/de.pak']) writeFileSync(join(appOutDir, file), '');
  config.afterPack({ appOutDir, electronPlatformName });
  return { output, beside: readdirSync(appOutDir).sort() };
}

test('at an update on Windows only what Setup has brought goes, without the price files in Data', async (t) => {
  const { output, beside } = await pack(t, 'win32');
  assert.deepEqual(beside, ['Data', 'locales', 'program.exe']);
  const lines = readFileSync(join(output, 'removal.nsh'), 'utf8').trim().split('\n');
  const inFolder = lines.filter((line) => line.includes('locales'));
  assert.deepEqual(
    inFolder,
    ['Delete "$INSTDIR\\locales\\de.pak"', 'RMDir "$INSTDIR\\locales"'],
    'emptied, then removed',
  );
  const others = lines.filter((line) => !inFolder.includes(line));
  assert.deepEqual(others, ['Delete "$INSTDIR\\program.exe"']);
});

test('on a Mac there is no Data inside the program, where updates would delete it', async (t) =>
  assert.deepEqual((await pack(t, 'darwin')).beside, ['locales', 'program.exe']));
