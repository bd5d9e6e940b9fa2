import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decodeText } from './text_file';

const text = 'Цена 1.5\r\n2';
const little = Buffer.from(text, 'utf16le');
for (const [name, bytes] of [
  ['UTF-8', Buffer.from(text)],
  ['UTF-8 with its mark', Buffer.from(`\ufeff${text}`)],
  ['UTF-16', Buffer.from(`\ufeff${text}`, 'utf16le')],
  ['UTF-16, the other way round', Buffer.from(`\ufeff${text}`, 'utf16le').swap16()],
  ['UTF-16 without its mark', little],
  ['UTF-16 without its mark, the other way round', Buffer.from(little).swap16()],
  ['nothing', Buffer.alloc(0)],
] as const)
  test(`text in ${name}`, () => assert.equal(decodeText(bytes), bytes.length ? text : ''));
