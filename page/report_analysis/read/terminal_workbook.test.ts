import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sampleWorkbook } from '../testing/sample_workbook';
import type { Grid } from './grid';
import { readTerminalWorkbook } from './terminal_workbook';

const GRID: Grid = [
  ['Strategy Tester Report'],
  [],
  ['Symbol:', undefined, undefined, 'S&P <500> 約定'],
  [715112875, 0.1, -471.16, 0, 4406.769999999999],
];

const read = (workbook: Buffer) => readTerminalWorkbook(new Uint8Array(workbook), async () => {});

test("the terminal's workbooks are read to the last digit", async () => {
  const long = [...GRID, ...Array.from({ length: 3000 }, (_, n) => [n, `trade ${n}`, n / 100, -(n + 1) / 1e5])];
  assert.deepEqual(await read(sampleWorkbook([...long, []])), long);
});

const foreign: [what: string, found: string | RegExp, instead: string][] = [
  ['a text of the cell itself', ' t="s"', ' t="str"'],
  ['a type before the style', 's="4" t="s"', 't="s" s="4"'],
  ['a text that the list lacks', /(t="s"><v>)\d+/, '$19'],
  ['a cell left out', /<c r="B3".*\r\n/, ''],
  ['a row left out', /<row r="2".*?<\/row>/s, ''],
  ['a table that begins elsewhere', 'ref="A1:', 'ref="B3:'],
  ['a number with an exponent', '0.1<', '1e-1<'],
  ['a number longer than exact ones', '0.1<', '0.12345678901234567<'],
  ['no number', '<v>0.1<', '<v><'],
  ['an end in the middle', / <\/sheetData>.*/s, ''],
];
for (const [what, found, instead] of foreign)
  test(`left to the spreadsheet library: ${what}`, async () => {
    const change = (sheet: string) => {
      const changed = sheet.replace(found, instead);
      assert.notEqual(changed, sheet);
      return changed;
    };
    await assert.rejects(read(sampleWorkbook(GRID, change)));
  });
