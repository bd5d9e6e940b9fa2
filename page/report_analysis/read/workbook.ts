import type { Cell, Grid } from './grid';

type Read = typeof import('@e965/xlsx').read;

declare global {
  var readSpreadsheet: Read | undefined;
}

/** Zipped workbooks and the older binary ones; the spreadsheet reader would take any text for a one-cell sheet. */
const BEGINNINGS = [
  [0x50, 0x4b],
  [0xd0, 0xcf, 0x11, 0xe0],
];

/** The stored values of the first sheet: numbers stay numbers, blank rows stay where they are. */
export function readWorkbook(bytes: Uint8Array, read: Read): Grid {
  if (!BEGINNINGS.some((beginning) => beginning.every((byte, at) => bytes[at] === byte)))
    throw new Error('this file is not an Excel workbook, whatever its name says. Export the report from MT5 again.');
  const sheet = firstSheet(bytes, read);
  const rows = sheet['!data'] ?? [];
  const [from, to] = (sheet['!ref'] ?? 'A1').split(':').map(place);
  const { row: top, column: left } = from!;
  const { row: bottom, column: right } = to ?? from!;
  return Array.from({ length: bottom - top + 1 }, (_, r) =>
    Array.from({ length: right - left + 1 }, (_, c) => rows[top + r]?.[left + c]?.v as Cell),
  );
}

function firstSheet(bytes: Uint8Array, read: Read) {
  try {
    const book = read(bytes, { dense: true, cellHTML: false, cellText: false, cellFormula: false, sheets: 0 });
    return book.Sheets[book.SheetNames[0]!]!;
  } catch (error) {
    console.error('workbook:', error);
    throw new Error('the workbook is damaged or protected by a password. Export the report from MT5 again.');
  }
}

/** "AB12" counted from 0. */
function place(address: string): { row: number; column: number } {
  const [, letters = 'A', row = '1'] = /([A-Z]+)(\d+)/.exec(address) ?? [];
  const column = [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(row) - 1, column: column - 1 };
}
