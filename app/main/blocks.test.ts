import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { hooks } from '../../host/hooks';
import { wireBlocks } from './blocks';

test('a block that fails leaves the others working, and a second start goes no further', () => {
  const errors = mock.method(console, 'error', () => {});
  const done: string[] = [];
  const block = (tag: string, wire = () => {}) => ({
    tag,
    wire() {
      wire();
      done.push(`wire ${tag}`);
      return () => void done.push(`ready ${tag}`);
    },
  });
  const fail = () => {
    throw new Error('broken');
  };
  for (const ready of wireBlocks([block('one'), block('two', fail), block('three')])) ready();
  assert.deepEqual(done, ['wire one', 'wire three', 'ready one', 'ready three']);
  assert.equal(errors.mock.calls[0]?.arguments[0], '[two] block failed');

  done.length = 0;
  const second = () => {
    hooks.secondStart = true;
  };
  for (const ready of wireBlocks([block('lock', second), block('timers')])) ready();
  assert.deepEqual(done, ['wire lock']);
  errors.mock.restore();
});
