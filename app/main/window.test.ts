import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { before, describe, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import { PRODUCT } from '../../bridge/product';
import { SETTLED } from '../../tools/testing/browser';
import { eventually, type Host, install, PLATFORMS } from '../../tools/testing/host';

for (const platform of PLATFORMS)
  describe(platform, () => {
    const installation = install({ platform });
    let host: Host;
    let page: Page;
    const inPage = <T>(code: string) => page.evaluate(code) as Promise<T>;

    before(async () => {
      host = installation.start();
      page = await host.page();
      await inPage(`Object.assign(localStorage, ${JSON.stringify(SETTLED)})`);
      await page.reload();
    });

    test('links open in the system, the window stays, and nothing else is handed over', async () => {
      const outside = join(installation.folder, 'outside.html');
      writeFileSync(outside, '<h1>Not ours</h1>');
      const address = page.url();
      for (const [href, target] of [
        [pathToFileURL(outside).href, ''],
        [pathToFileURL(outside).href, '_blank'],
        ['file://server/share/page.html', ''],
        ['ms-settings:display', '_blank'],
        ['https://example.test/new', '_blank'],
        ['mailto:someone@example.test', '_blank'],
        ['https://example.test/away', ''],
      ])
        await inPage(`Object.assign(document.createElement('a'), { href: '${href}', target: '${target}' }).click()`);
      await host.state({ click: ['Help', 'Support'] });
      await eventually(async () =>
        assert.deepEqual((await host.state()).opened.sort(), [
          'https://example.test/away',
          'https://example.test/new',
          'mailto:someone@example.test',
          'mailto:support@qv-roruduzev.example',
        ]),
      );
      assert.equal(await inPage('history.length'), 1, 'nothing to go back to');
      assert.equal(page.url(), address);
      assert.equal(page.context().pages().length, 1);
    });

    test('the page may write to the clipboard and do nothing else that needs a permission', async () => {
      await page.bringToFront();
      await inPage(`navigator.clipboard.writeText('copied')`);
      await assert.rejects(inPage(`navigator.clipboard.readText()`), /denied/);
      assert.equal(await inPage(`Notification.permission`), 'denied');
      assert.equal(
        await inPage(`navigator.permissions.query({ name: 'geolocation' }).then(({ state }) => state)`),
        'denied',
      );
    });

    test('the page reaches the build service and no other server', async () => {
      await inPage(`(async () => {
        window.blocked = [];
        document.addEventListener('securitypolicyviolation', ({ blockedURI }) => blocked.push(blockedURI));
        for (const address of ['${PRODUCT.buildService}/app/flags', 'https://example.test/', 'http://127.0.0.1:1/'])
          await fetch(address).catch(() => {});
      })()`);
      await eventually(async () =>
        assert.deepEqual(await inPage('blocked'), ['https://example.test/', 'http://127.0.0.1:1/']),
      );
    });

    test('the bridge: a failed read has exactly its own message, bytes and text arrive unchanged', async () => {
      assert.deepEqual(await inPage(`hostInfo`), {
        platform: process.platform,
        isDesktop: true,
        productName: 'QV-Roruduzev',
        productLine: 'QV',
        htmlVersion: PRODUCT.pageVersion,
      });
      const failure = (call: string) => inPage(`${call}.catch((error) => error.message)`);
      assert.deepEqual(await inPage(`qvData.list()`), { dir: null, files: [] });
      assert.equal(await failure(`qvData.read('a.csv')`), 'no Data folder found');
      const data = join(installation.folder, 'Data');
      mkdirSync(data);
      writeFileSync(join(data, 'a.csv'), 'é,1\r\n'.repeat(50_000));
      writeFileSync(join(data, 'b.qvp'), Buffer.from([0, 128, 255]));
      assert.match((await failure(`qvData.read('c.csv')`)) as string, /^ENOENT/);
      assert.equal(await inPage(`qvData.read('a.csv').then((text) => text === 'é,1\\r\\n'.repeat(50000))`), true);
      assert.equal(
        await inPage(`qvData.readBuffer('b.qvp').then((bytes) => bytes instanceof Uint8Array && bytes.join())`),
        '0,128,255',
      );
      assert.equal(await inPage(`qvKeyboard.takeBack()`), undefined);
      assert.ok(Number(await inPage(`qvComputer.freeMemory()`)) > 2 ** 20);
      assert.equal(await inPage(`typeof require + typeof process + typeof fromHost`), 'undefined'.repeat(3));
    });

    test('New EA leads to the Custom Build forms, whose reset asks first', async () => {
      await inPage(`doGenerateEngine(), qvMyBuildsOpen()`);
      const question = page.waitForEvent('dialog');
      await host.state({ click: ['File', 'New EA'] });
      // The host asks by itself in Electron, and has its answer.
      await (await question).dismiss().catch(() => {});
      assert.deepEqual(await inPage(`[__activeWs, __activeMode, document.querySelectorAll('.dialog.show').length]`), [
        'generator',
        'custom',
        0,
      ]);
    });
  });

// A browser keeps its window to the screen by itself.
if (PLATFORMS.includes('Electron'))
  test('the window has a least size only where each screen holds it, also when another one takes its place', async () => {
    const installation = install();
    await installation.buildHost({
      feature: `
        import { screen } from 'electron';
        import { hooks } from '../../host/hooks';
        const areas = (...sizes) => sizes.map(([width, height]) => ({ workAreaSize: { width, height } }));
        const changes = [areas([1024, 700]), areas([1920, 1040], [819, 574]), areas([1920, 1040])];
        process.on('message', ({ answer }) => {
          if (answer) screen.getAllDisplays = () => changes[answer - 1];
          if (answer) screen.emit('display-metrics-changed');
          hooks.mainWindow.setTitle(hooks.mainWindow.getMinimumSize().join(' x '));
        });`,
    });
    // Half as many points as pixels fit on the screen.
    const host = installation.start({ args: ['--force-device-scale-factor=2'] });
    await host.page();
    const sizes: (string | undefined)[] = [];
    for (const answer of [0, 1, 2, 3]) sizes.push((await host.state({ answer })).windows[0]?.title);
    assert.deepEqual(sizes, ['0 x 0', '1024 x 700', '0 x 0', '1024 x 700']);
  });
