/** Reports as web pages. */
import { readHtml, withHyphens } from './html_table';
import { type Bytes, ownText, textPieces } from './pieces';

/** Orders and deals as the terminal writes them: rows that hold nothing but text. */
const ATTRIBUTES = '(?: [a-z]+=(?:"[^"<>]*"|[\\w#]+))*';
const CELL = '<td(?: colspan="[1-9]")?>[^<&\\r\\0]*</td>';
const PLAIN_ROW = new RegExp(`<tr${ATTRIBUTES}>((?:${CELL})+)</tr>\\s*`, 'g');

/** Stands in the page where a run of plain rows was taken out. */
const GAP = '\ue000';
const GAP_ROW = `<tr><td>${GAP}</td></tr>`;

function plainCells(cells: string): string[] {
  const row: string[] = [];
  for (const cell of cells.slice(0, -'</td>'.length).split('</td>')) {
    const text = ownText(cell.slice(cell.indexOf('>') + 1).trim());
    const columns = cell.startsWith('<td>') ? 1 : Number(cell['<td colspan="'.length]);
    for (let left = columns; left > 0; left--) row.push(text);
  }
  return row;
}

/** Puts the plain rows of a piece into `runs` and leaves the rest of it. */
function takePlainRows(piece: string, runs: string[][][]): string {
  let end = -1;
  return piece.replace(PLAIN_ROW, (row: string, cells: string, at: number) => {
    const follows = at === end;
    end = at + row.length;
    if (!follows) runs.push([]);
    runs.at(-1)!.push(plainCells(cells));
    return follows ? '' : GAP_ROW;
  });
}

/**
 * The browser takes seconds for the hundred thousands of plain rows of a long report, and the window stands still
 * meanwhile. So they are read here, and the browser parses what is left. `undefined` where a gap does not come back as
 * a row of its own, since a cell spans it or it was no row at all: then the browser has to read the whole page.
 */
export async function readWebPage(stream: AsyncIterable<Bytes>): Promise<string[][] | undefined> {
  const runs: string[][][] = [];
  let rest = '';
  for await (const piece of textPieces(stream, '</tr>')) rest += takePlainRows(withHyphens(piece), runs);
  const grid = readHtml(rest);
  const isGap = (row: string[]) => row.length === 1 && row[0] === GAP;
  const gaps = grid.filter((row) => row.some((cell) => cell.includes(GAP)));
  if (gaps.length !== runs.length || !gaps.every(isGap)) return undefined;
  let run = 0;
  return grid.flatMap((row) => (isGap(row) ? runs[run++]! : [row]));
}
