/** The spreadsheet reader: a script of its own beside the page, loaded when the first workbook comes. */
import * as reader from '@e965/xlsx';
import { unzip } from './unzip';

interface Container {
  FullPaths: string[];
  FileIndex: { name: string; type: number; content: Uint8Array }[];
}
// The package exports it, but its types leave it out.
const { CFB, parse_zip, read } = reader as typeof reader & {
  parse_zip(file: Container, options: reader.ParsingOptions): reader.WorkBook;
};

const OPTIONS = { dense: true, cellHTML: false, cellText: false, cellFormula: false, sheets: 0 };
const FILE = 2;

/** The package's own unpacking runs forever on some damaged files, and reads others as empty. */
async function readZipped(bytes: Uint8Array<ArrayBuffer>): Promise<reader.WorkBook> {
  const parts = await unzip(bytes, (name) => /\.(xml|rels|bin)$/i.test(name));
  const FileIndex = parts.map((part) => ({ ...part, type: FILE }));
  return parse_zip({ FullPaths: parts.map(({ name }) => name), FileIndex }, { ...OPTIONS });
}

/** Only the table: the properties, which name the account's holder, are none of our business. */
function readBinary(bytes: Uint8Array): reader.WorkBook {
  const file = CFB.read(bytes, { type: 'buffer' });
  const { content } = CFB.find(file, '/Workbook') ?? CFB.find(file, '/Book');
  return read(content, { ...OPTIONS, type: 'buffer' });
}

async function readSpreadsheet(bytes: Uint8Array<ArrayBuffer>): Promise<reader.WorkSheet> {
  const book = bytes[0] === 0x50 ? await readZipped(bytes) : readBinary(bytes);
  return book.Sheets[book.SheetNames[0]!]!;
}

Object.assign(window, { readSpreadsheet });
