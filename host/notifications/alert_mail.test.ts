import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createAlertMail } from './alert_mail';

const MINUTE = 60_000;

test('one mail for each problem in half an hour, and none without a signed-in user', () => {
  let minute = 0;
  let mails: string[] = [];
  const mail = createAlertMail(
    async (_route, body) => {
      mails.push((body as { title: string }).title);
      return { status: 0 };
    },
    () => minute * MINUTE,
  );
  const sentAt = (at: number, alert: { title: string; key?: string; token?: string }) => {
    minute = at;
    mails = [];
    mail({ body: '', sev: 'CRITICAL', token: 'token', ...alert });
    return mails.length;
  };
  assert.equal(sentAt(0, { title: 'Margin', key: 'a', token: '' }), 0);
  assert.equal(sentAt(0, { title: 'Margin', key: 'a' }), 1);
  assert.equal(sentAt(1, { title: 'Margin', key: 'b' }), 1);
  assert.equal(sentAt(29, { title: 'Margin again', key: 'a' }), 0, 'a failed one counts too');
  assert.equal(sentAt(30, { title: 'Margin', key: 'a' }), 1);
  assert.equal(sentAt(31, { title: 'No key' }), 1);
  assert.equal(sentAt(32, { title: 'No key' }), 0);
  assert.equal(sentAt(-600, { title: 'Margin', key: 'a' }), 1, 'the clock was set back');
});
