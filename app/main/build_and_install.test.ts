import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { presetInputs } from '../../host/chart_file/preset';
import { startService } from '../../tools/service/service';
import { makeTerminal, terminalsIn } from '../../tools/terminal/data_folder';
import { createTerminal } from '../../tools/terminal/terminal';
import { SETTLED } from '../../tools/testing/browser';
import { install } from '../../tools/testing/host';

test('an engine is built, installed into a terminal, found on its chart, offered a newer release, and replaced by hand', async () => {
  const service = await startService();
  after(() => service.close());
  const installation = install();
  await installation.buildFor(service.url);
  const folder = makeTerminal(terminalsIn(installation.home), 'Broker MT5');
  const page = await installation.start({ windowless: true }).page();
  await page.evaluate((storage) => Object.assign(localStorage, storage), SETTLED);
  await page.reload();
  await page.evaluate(() => {
    window.ULVR!.session = { customerId: 'customer', token: 'the-token-of-the-session' };
    window.setMode('it');
    window.itSetStyle('v4');
    window.doGenerateEngine();
  });

  await page.click('#engBuildEngineBtn');
  await page.click('#install-start');
  await page.getByText('✅ Installed into Broker MT5.').waitFor();
  await page.click('#install-end');
  const [engine] = readdirSync(join(folder, 'MQL5/Experts/QV-Roruduzev'));
  const name = engine!.replace('.ex5', '');
  const preset = readFileSync(join(folder, 'MQL5/Presets', `${name}.set`), 'utf8');
  const terminal = createTerminal(folder);
  terminal.attach(name, presetInputs(preset));
  terminal.start();
  terminal.changeInput(terminal.charts()[0]!, 'Inp_V3_RK_RiskPct', '0.30');

  await page.evaluate(() => {
    window.go('analyser');
    window.showPage('anl-page-ilogs');
  });
  await page.locator('#ilg-live').getByText('Settings').click();
  // Before the first check a sentence of the panel holds these words, too.
  const check = page.getByRole('button', { name: 'Check for engine updates' });
  await check.click();
  await page
    .locator('.live-update', { hasText: `${name} (XAUUSD)` })
    .getByText('Up to date')
    .waitFor();
  await fetch(`${service.url}/dev/publish`, { method: 'POST', body: JSON.stringify({ engine: 'v4' }) });
  await check.click();
  await page.getByText('Release 1.85 available').waitFor();
  await page.evaluate(() => window.qvMyBuildsOpen());
  await page.getByText(/^Multi-TF \(v4\) · generated .* · on Broker MT5 · XAUUSD$/).waitFor();

  await page.getByRole('button', { name: 'Download again' }).click();
  await page.click('#install-start');
  await page.getByText('If it already runs in this terminal, only restart MetaTrader 5.').waitFor();
  terminal.close();
  terminal.start();
  const [running] = terminal.charts();
  assert.equal(new Map(running!.expert!.inputs).get('Inp_V3_RK_RiskPct'), '0.30');
  assert.match(
    readFileSync(join(folder, 'MQL5/Experts/QV-Roruduzev', `${running!.expert!.name}.ex5`), 'utf8'),
    /1\.85/,
  );
});
