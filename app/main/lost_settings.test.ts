import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually, install } from '../../tools/testing/host';

test('the trader hears once that settings were lost, or could not be saved', async () => {
  const installation = install();
  const file = (name: string) => join(installation.userData, name);
  for (const name of ['engine_updates.json', 'mt5_terminals.json', 'live_monitor.json'])
    writeFileSync(file(name), '{"settings": {"auto"');
  const start = async () => {
    const host = installation.start({ windowless: true });
    const page = await host.page();
    await page.evaluate(() => window.qvMt5!.terminals());
    const isTold = (...texts: RegExp[]) =>
      eventually(async () => {
        const { questions } = await host.state();
        assert.equal(questions.length, texts.length, questions.join());
        for (const text of texts) assert.match(questions.join('\n'), text);
      });
    return { host, page, isTold };
  };
  const first = await start();
  await first.isTold(
    /^Your settings for engine updates could not be read\./m,
    /^The list of terminals .* \[OK\]$/m,
    /^Your settings for the Live Monitor could not be read\./m,
  );
  await first.host.end();

  const { page, isTold } = await start();
  // Nothing can be written in the place of the store's new file.
  mkdirSync(file('engine_updates.json.part'), { recursive: true });
  for (const hold of [true, false]) await page.evaluate((on) => window.qvUpdate!.hold('build-0001', on), hold);
  await isTold(/^Your settings for engine updates could not be saved\./);
});
