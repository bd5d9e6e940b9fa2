import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { startService } from '../../tools/service/service';
import { SETTLED } from '../../tools/testing/browser';
import { eventually, install } from '../../tools/testing/host';

test('the application with its services: update notice, news calendar, and a tour that then plays offline', async () => {
  const service = await startService();
  after(() => service.close());
  const installation = install();
  await installation.buildFor(service.url);
  const host = installation.start({ windowless: true });
  const page = await host.page();
  await page.evaluate((storage) => Object.assign(localStorage, storage), SETTLED);
  await page.reload();

  await page.click('#qv-upd-banner >> text=Download');
  await eventually(async () => assert.deepEqual((await host.state()).opened, [`${service.url}/`]));

  await page.evaluate(() => window.fetchNewsCalendar());
  assert.equal(await page.evaluate(() => window.fetchedNewsEvents.length), 10);

  const playTour = async () => {
    await page.evaluate(() => {
      window.go('analyser');
      window.openSectionTour();
    });
    await page.waitForFunction(() => {
      const said = document.querySelector('.tour-message')?.textContent ?? '';
      if (said.includes('Couldn’t')) throw new Error(said);
      const video = document.querySelector('video');
      if (video) video.playbackRate = 8;
      return video?.ended;
    });
    return page.evaluate(() => document.querySelector('video')!.src);
  };
  assert.match(await playTour(), /^file:.*\/tours\/analyser\.mp4$/);
  await service.close();
  await page.reload();
  await playTour();
});
