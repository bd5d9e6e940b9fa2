import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textBars } from '../../page/strategy_lab/price_data/text_bars';
import { runLab } from './python';

const MONDAY = Date.UTC(2025, 0, 6) / 1000;
const texts: [name: string, text: string, spread?: number][] = [
  [
    'the terminal',
    '<DATE>\t<TIME>\t<OPEN>\t<HIGH>\t<LOW>\t<CLOSE>\t<TICKVOL>\t<VOL>\t<SPREAD>\r\n2025.01.06\t00:00:00\t2\t4\t1\t3\t9\t77\t25\r\n',
  ],
  ['its Python module', `time,open,high,low,close,tick_volume,spread,real_volume\n${MONDAY},2,4,1,3,9,25,77`],
  [
    'a table with numbered lines',
    ',time,open,high,low,close,tick_volume,spread,real_volume\n0,2025-01-06 00:00:00,2.0,4.0,1.0,3.0,9,25,77\n',
  ],
  [
    'numbers in full length',
    `# time\topen\thigh\tlow\tclose\tspread\n${MONDAY.toExponential(12)}\t2.000000000000e+00\t4\t1\t3\t25`,
  ],
  [
    'blanks around the fields',
    ', Time, Open, High, Low, Close, Volume, Spread\n0, 2025-01-06 00:00, 2, 4, 1, 3, , 25\n',
  ],
  ['titles in an order of their own', 'Spread,Close,Low,High,Open,Time,Date\n25,3,1,4,2,00:00,2025.01.06\n'],
  ['titles for other lines', 'Date,Time,Open,High,Low,Close,Volume,Real,Spread\n2025-01-06 00:00,2,4,1,3,9,77,25\n'],
  [
    'bid and ask prices',
    'Time,Ask Open,Ask High,Ask Low,Ask Close,Bid Open,Bid High,Bid Low,Bid Close\n2025-01-06 00:00,5,7,4,6,2,4,1,3\n',
    0,
  ],
  ['unknown titles', 'Day,Hour,O,H,L,C,Sum,Trades,Mean\n2025-01-06,00:00,2,4,1,3,9,77,25\n', 0],
  ['unknown titles, one of them for the spread', 'Day,Hour,O,H,L,C,Sprd,Sum,Mean\n2025-01-06,00:00,2,4,1,3,25,9,77\n'],
  ['a spread with its unit', 'Time,Open,High,Low,Close,Spread (points)\n2025-01-06 00:00,2,4,1,3,25\n'],
  [
    'several kinds of spreads',
    'Time,Open,High,Low,Close,MinSpread,MaxSpread,AvgSpread\n2025-01-06 00:00,2,4,1,3,9,77,25\n',
  ],
  ['empty volumes and spreads', '2025.01.06,00:00,2,4,1,3,,,\n', 0],
  ['no titles', '2025.01.06,00:00,2,4,1,3,9,77,25'],
  ['no titles, with seconds', `${MONDAY},2,4,1,3,9,77,25`],
  ['days without anything more', '2025/01/06,2,4,1,3\r', 0],
];
test('the page and the engine read the same bar from whatever wrote it', async () => {
  for (const [name, text, spread = 25] of texts) {
    const seen = [...textBars(text)].map(({ time, prices, spread }) => ({ time, prices, spread }));
    assert.deepEqual(seen, [{ time: MONDAY, prices: [2, 4, 1, 3], spread }], name);
    const [time, open, high, low, close, , spreads] = (await runLab<number[][]>('bars', [text])).flat();
    assert.deepEqual([time, open, high, low, close, spreads || 0], [MONDAY, 2, 4, 1, 3, spread], name);
  }
});

test('neither reads bars where there are none', async () => {
  for (const text of [
    '',
    'Dear trader,\n5 things',
    '20250106,2,4,1,3',
    '<DATE>\t<BID>\n2025.01.06\t2',
    '2025.01.06,2,4,1,3,many',
  ]) {
    assert.deepEqual(textBars(text), [], text);
    await assert.rejects(runLab('bars', [text]), /No parsable OHLCV rows/, text);
  }
});
