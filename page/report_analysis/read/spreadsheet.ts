/** The spreadsheet reader: a script of its own beside the page, loaded when the first workbook comes. */
import { read } from '@e965/xlsx';

Object.assign(window, { readSpreadsheet: read });
