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

for (const [language, bytes, expected] of [
  ['en-GB', [0x47, 0x72, 0xf6, 0xdf, 0x65], 'Größe'],
  ['ru', [0xd6, 0xe5, 0xed, 0xe0], 'Цена'],
  ['pl-PL', [0x63, 0x65, 0x6e, 0xb9], 'ceną'],
  ['zh-Hant-TW', [0xbb, 0xf9], '價'],
  ['zh-CN', [0xbc, 0xdb], '价'],
] as const)
  test(`8-bit text on a computer in ${language}`, () =>
    assert.equal(decodeText(Uint8Array.from(bytes), language), expected));
