import assert from 'node:assert/strict';
import { test } from 'node:test';
import { plainText } from './rich_text';

const SOURCE = `#property copyright "Größe"
input string Path = "C:\\\\Data\\\\n.txt"; // Цена

void OnTick()
{
\tif(a) { Print("a\\nb"); }
}`;

/** As word processors escape text. */
const escaped = (text: string) => text.replace(/[\\{}]/g, '\\$&').replaceAll('\t', '\\tab ');
const lines = (end: string, print: (text: string) => string) =>
  escaped(SOURCE)
    .split('\n')
    .map((line) => print(line) + end)
    .join('\n');
const unicode = (text: string) => text.replace(/[^\0-\x7f]/g, (sign) => `\\u${sign.charCodeAt(0)}?`);
const bytes = (text: string) =>
  text.replace('ö', "\\'f6").replace('ß', "\\'df").replace('Цена', "\\f1\\'d6\\'e5\\'ed\\'e0\\f0 ");

const FORMS: [name: string, rich: string][] = [
  [
    'macOS',
    `{\\rtf1\\ansi\\ansicpg1252\\cocoartf2761\n{\\fonttbl\\f0\\fmodern\\fcharset0 Menlo;}\n{\\colortbl;\\red1\\green2\\blue3;}\n{\\*\\expandedcolortbl;;}\n\\margl1440\\vieww11520\\viewh8400\\viewkind0\n\\pard\\tx560\\pardirnatural\n\\f0\\fs22 \\cf2 ${lines('\\', unicode)}\n}`,
  ],
  [
    'WordPad',
    `{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\fnil\\fcharset0 Courier;}{\\f1\\fnil\\fcharset204 Courier;}}\n{\\*\\generator Riched20;}\\viewkind4\\headery708\\uc1\n\\pard\\f0\\fs20 ${lines('\\par', bytes)}}`,
  ],
];
for (const [name, rich] of FORMS) {
  test(`rich text of ${name}`, () => assert.equal(plainText(rich), SOURCE));
  test(`rich text of ${name} with doubled backslashes`, () =>
    assert.equal(plainText(rich.replaceAll('\\', '\\\\')), SOURCE));
}

const COPIED: [name: string, text: string, expected?: string][] = [
  ['escaped braces', 'void F()\\\n\\{\\\n  a();  \\\n\\}', 'void F()\n{\n  a();\n}'],
  ['braces lost', 'void F()\n  \\\\\n  a();\n\\;', 'void F()\n{\n  a();\n}'],
  ['a macro over several lines', '#define F(x) \\\n  a(x); \\\n  b(x)\nvoid F() { }'],
  ['signs in texts and comments', 'Print("\\{ {\\rtf1 \\\\"); // \\}\n/*\n\\\\\n*/ #define A \\\n 5'],
];
for (const [name, text, expected = text] of COPIED)
  test(`copied text: ${name}`, () => assert.equal(plainText(text), expected));
