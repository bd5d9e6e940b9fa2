import type { Cell, Grid } from './grid';

/** Gives the first sheet of a workbook. */
type ReadSpreadsheet = (bytes: Uint8Array<ArrayBuffer>) => Promise<import('@e965/xlsx').WorkSheet>;

declare global {
  interface PageNames {
    readSpreadsheet: ReadSpreadsheet | undefined;
  }
}

/** Zipped workbooks and the older binary ones; the spreadsheet reader would take any text for a one-cell sheet. */
const BEGINNINGS = [
  [0x50, 0x4b],
  [0xd0, 0xcf, 0x11, 0xe0],
];

/** The stored values of the first sheet: numbers stay numbers, blank rows stay where they are. */
export async function readWorkbook(bytes: Uint8Array<ArrayBuffer>, read: ReadSpreadsheet): Promise<Grid> {
  if (!BEGINNINGS.some((beginning) => beginning.every((byte, at) => bytes[at] === byte)))
    throw new Error(
      'this is not an Excel workbook, although the file is named like one. Export the report from MT5 again.',
    );
  const sheet = await firstSheet(bytes, read);
  const { row: top, column: left } = place(sheet['!ref']);
  // Not up to the end of the stated range: a few formatted cells can make it millions of blank ones.
  return Array.from(sheet['!data']?.slice(top) ?? [], (row) =>
    Array.from(row?.slice(left) ?? [], (cell) => cell?.v as Cell),
  );
}

async function firstSheet(bytes: Uint8Array<ArrayBuffer>, read: ReadSpreadsheet) {
  try {
    return await read(bytes);
  } catch (error) {
    console.error('workbook:', error);
    throw new Error('the workbook is damaged or protected by a password. Export the report from MT5 again.');
  }
}

/** Where a range such as "B3:M90" begins, counted from 0. */
function place(range = 'A1'): { row: number; column: number } {
  const [, letters = 'A', row = '1'] = /([A-Z]+)(\d+)/.exec(range) ?? [];
  const column = [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);
  return { row: Number(row) - 1, column: column - 1 };
}
