import assert from 'node:assert/strict';
import { connect } from 'node:net';
import { test } from 'node:test';
import { lockAddress, takeLock } from './lock';

test('a lock hears of other starts, and of nothing else that is sent to it', async () => {
  const name = `test ${process.pid}`;
  const heard: object[] = [];
  assert.equal(
    takeLock(name, {}, (notice) => heard.push(notice)),
    'taken',
  );
  for (const text of ['', '{"cut', 'null', '{"argv":["--new"]}'])
    await new Promise<void>((answered) => {
      const socket = connect(lockAddress(name), () => socket.end(text));
      socket.on('close', () => answered()).resume();
    });
  assert.deepEqual(heard, [{ argv: ['--new'] }]);
});
