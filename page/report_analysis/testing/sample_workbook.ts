import { zip } from '../../../tools/zip';
import type { Cell, Grid } from '../read/grid';
import { utf16 } from './sample_report';

const XMLNS = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
const COLUMNS = 'ABCDEFGHIJKLMN';

const part = (content: string): Buffer => utf16(`<?xml version="1.0"?>\r\n${content}`);
const escaped = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** For tests: a workbook as the terminal writes it. `change` can alter the sheet, as another program would write it. */
export function sampleWorkbook(grid: Grid, change = (sheet: string): string => sheet): Buffer {
  const texts = new Map<string, number>();
  const placeOf = (text: string) => texts.get(text) ?? texts.set(text, texts.size).size - 1;
  const rest = (cell: Cell) => {
    if (cell === undefined || cell === null) return '/>';
    return typeof cell === 'number' ? `><v>${cell}</v></c>` : ` t="s"><v>${placeOf(cell)}</v></c>`;
  };
  const rows = grid.map((row, at) => {
    const cells = Array.from(COLUMNS, (name, column) => `   <c r="${name}${at + 1}" s="4"${rest(row[column])}\r\n`);
    return `  <row r="${at + 1}" spans="1:14" ht="15.0000" customHeight="1">\r\n${cells.join('')}  </row>\r\n`;
  });
  const sheet = ` <dimension ref="A1:N${grid.length}"/>\r\n <sheetData>\r\n${rows.join('')} </sheetData>`;
  const list = Array.from(texts.keys(), (text) => ` <si><t>${escaped(text)}</t></si>\r\n`);
  return zip({
    'xl/sharedStrings.xml': part(`<sst ${XMLNS} uniqueCount="${texts.size}">\r\n${list.join('')}</sst>`),
    'xl/worksheets/sheet1.xml': part(change(`<worksheet ${XMLNS}>\r\n${sheet}\r\n</worksheet>`)),
  });
}
