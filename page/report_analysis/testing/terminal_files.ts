/** For tests: the same few deals as several terminals save them, in their layouts, languages and encodings. */
import { html } from '../../base/html';
import { utf16 } from './sample_report';
import { sampleWorkbook } from './sample_workbook';

/** A cell over several columns, or one that a web page hides. */
type Wide = { value: string | number; columns: number; hidden?: true };
type Cell = string | number | Wide;
type Rows = Cell[][];

const wide = (value: string | number, columns: number): Wide => ({ value, columns });
const placed = (cell: Cell): Wide => (typeof cell === 'object' ? cell : wide(cell, 1));

/**
 * Bought 0.02 lots, closed in two parts; then sold 0.01. Commission at the entries, swap at the exits:
 * 1000 - 0.10 + (10 - 0.30) + (-5 - 0.60) - 0.05 + 10 = 1013.95
 */
const DEALS = [
  ['2024.01.02 10:00:00', '2', 'buy', 'in', '0.02', 2000, -0.1, 0, 0, 999.9, 'start "A" & go'],
  ['2024.01.03 11:00:00', '3', 'sell', 'out', '0.01', 2010, 0, -0.3, 10, 1009.6, 'tp 2010.00'],
  ['2024.01.04 12:30:00', '4', 'sell', 'out', '0.01', 1995, 0, -0.6, -5, 1004, 'sl 1995.00'],
  ['2024.01.05 09:00:00', '5', 'sell', 'in', '0.01', 1990, -0.05, 0, 0, 1003.95, ''],
  ['2024.01.05 18:00:00', '6', 'buy', 'out', '0.01', 1980, 0, 0, 10, 1013.95, 'tp 1980.00'],
] as const;
export const GROWTH = 13.95;

const ORDERS: Rows = DEALS.map(([time, ticket, type, , volume, , , , , , comment]) => {
  const filled = [wide(time, 2), 'filled', comment];
  return [time, ticket, 'XAUUSD', type, wide(`${volume} / ${volume}`, 2), '0.00', 1970, 2030, ...filled];
});
const DEAL_ROWS: Rows = [
  ['2024.01.02 00:00:00', '1', '', 'balance', '', '', '', '', 0, 0, 1000, 1000, ''],
  ...DEALS.map(([time, ticket, type, dir, volume, price, ...money]) => {
    return [time, ticket, 'XAUUSD', type, dir, volume, price, ticket, ...money];
  }),
  ['', '', '', '', '', '', '', '', -0.15, -0.9, 15, 1013.95, ''],
];

const WORDS = {
  english: {
    title: 'Strategy Tester Report',
    settings: 'Settings',
    labels: ['Expert:', 'Symbol:', 'Period:', 'Inputs:', 'Company:', 'Currency:', 'Initial Deposit:', 'Leverage:'],
    results: 'Results',
    orders: ['Orders', 'Open Time,Order,Symbol,Type,Volume,Price,S / L,T / P,Time,State,Comment'],
    deals: ['Deals', 'Time,Deal,Symbol,Type,Direction,Volume,Price,Order,Commission,Swap,Profit,Balance,Comment'],
  },
  japanese: {
    title: 'ストラテジーテスターレポート',
    settings: '設定',
    labels: ['エキスパート:', '銘柄:', '期間:', 'パラメータ:', '会社:', '通貨:', '初期証拠金:', 'レバレッジ:'],
    results: '結果',
    orders: ['注文', '約定時刻,注文,銘柄,タイプ,数量,価格,決済逆指値(S/L),決済指値(T/P),時間,状況,コメント'],
    deals: ['約定', '時間,約定,銘柄,タイプ,新規・決済,数量,価格,注文,手数料,スワップ,損益,残高,コメント'],
  },
};

/** Each label with its value. */
const STATISTICS = [
  ['Total Net Profit:', 13.95, 'Balance Drawdown Absolute:', 0, 'Equity Drawdown Absolute:', 1.25],
  [
    'Gross Profit:',
    19.65,
    'Balance Drawdown Maximal:',
    '5.60 (0.55%)',
    'Equity Drawdown Maximal:',
    '1 008.50 (50.10%)',
  ],
  ['Gross Loss:', -5.7, 'Balance Drawdown Relative:', '0.55% (5.60)', 'Equity Drawdown Relative:', '61.20% (970.00)'],
  [],
  ['Profit Factor:', 3.45, 'Expected Payoff:', 4.65, 'Margin Level:', '661.83%'],
  ['Recovery Factor:', 0.01, 'Sharpe Ratio:', -1.5, 'Z-Score:', '0.00 (0.00%)'],
  ['AHPR:', '1.0117 (1.17%)', 'LR Correlation:', 0.53, 'OnTester result:', '0'],
  [],
  ['Total Trades:', 3, 'Short Trades (won %):', '1 (100.00%)', 'Long Trades (won %):', '2 (50.00%)'],
] as const;

const statistics = (language: keyof typeof WORDS): Rows =>
  STATISTICS.map((row) =>
    row.length ? row.map((cell, at) => (at % 2 ? cell : wide(language === 'english' ? cell : '統計:', 3))) : [''],
  );

/** A title over the whole width, then the headings; in the Orders table two of them are wide. */
const heading = ([title, columns]: string[], widths: Record<number, number> = {}): Rows => [
  [wide(title!, 13)],
  columns!.split(',').map((name, at) => wide(name, widths[at] ?? 1)),
];

function testerReport(language: keyof typeof WORDS): Rows {
  const words = WORDS[language];
  const values = 'Sample,XAUUSD,H1 (2024.01.01 - 2024.02.01),=== Risk ===,Broker Ltd,USD,1 000.00,1:100'.split(',');
  const settings = words.labels.map((label, at) => [wide(label, 3), wide(values[at]!, 10)]);
  settings.splice(4, 0, [wide('', 3), wide('InpLots=0.02', 10)]);
  return [
    [wide(words.title, 13)],
    [wide('Broker-Demo (Build 5602)', 13)],
    [''],
    [wide(words.settings, 13)],
    ...settings,
    [''],
    [wide(words.results, 13)],
    ...statistics(language),
    [''],
    ...heading(words.orders, { 4: 2, 8: 2 }),
    ...ORDERS,
    [''],
    ...heading(words.deals),
    ...DEAL_ROWS,
  ];
}

/** An account's history: closed and open positions around the deals, which have a column for fees and a hidden one. */
function accountHistory(): Rows {
  const { orders, deals } = WORDS.english;
  const columns = 'Time,Position,Symbol,Type,Volume,Price,S / L,T / P,Time,Price,Commission,Swap,Profit';
  const open = 'Time,Position,Symbol,Type,Volume,Price,S / L,T / P,Market Price,Swap,Profit,Comment';
  const position = '2024.01.05 09:00:00,5,XAUUSD,sell,0.01,1990.00,,,2024.01.05 18:00:00,1980.00,-0.05,0.00';
  const [title, names] = heading(deals);
  const further = (row: Cell[], cost: string, fee: Cell) => [
    ...row.slice(0, 8),
    { ...wide(cost, 1), hidden: true as const },
    row[8]!,
    fee,
    ...row.slice(9),
  ];
  return [
    [wide('Trade History Report', 14)],
    [wide('Name:', 4), wide('A Trader', 10)],
    [wide('Account:', 4), wide('100\u00a0(USD,\u00a0Broker-Demo,\u00a0demo,\u00a0Hedge)', 10)],
    ...heading(['Positions', columns], { 12: 2 }),
    [...position.split(','), wide(10, 2)],
    ...heading(orders, { 4: 2, 8: 2 }),
    ...ORDERS,
    title!,
    further(names!, 'Cost', 'Fee'),
    ...DEAL_ROWS.map((row) => further(row, '', 0)),
    ...heading(['Open Positions', open]),
    ['2024.01.08 09:00:00', '7', 'XAUUSD', 'buy', '0.01', 2000, '', '', 1994, -0.2, -6, ''],
    [wide('', 9), -0.2, -6, ''],
  ];
}

/** Writes a number as a web page of the terminal does: 1013.95 is "1 013.95". */
const printed = (value: string | number) =>
  typeof value === 'string' ? value : value.toFixed(2).replace(/\B(?=(\d{3})+\.)/g, ' ');

function asPage(rows: Rows): Buffer {
  const cell = ({ value, columns, hidden }: Wide) =>
    html`<td nowrap${hidden ? html` class="hidden"` : ''}${columns > 1 ? html` colspan="${columns}"` : ''}>${printed(value)}</td>`;
  const table = rows.map((row) => html`   <tr align="right">\r\n${row.map((item) => cell(placed(item)))}</tr>\r\n`);
  return utf16(
    html`<html>\r\n<body>\r\n<div align="center">\r\n<table>\r\n${table}</table>\r\n</div></body></html>`.text,
  );
}

/** A wide cell leaves those that it covers blank. */
const asWorkbook = (rows: Rows): Buffer =>
  sampleWorkbook(
    rows.map((row) =>
      row.map(placed).flatMap(({ value, columns }) => [value === '' ? null : value, ...Array(columns - 1).fill(null)]),
    ),
  );

export const TERMINAL_FILES: Record<string, Buffer> = {
  'tester-english.html': asPage(testerReport('english')),
  'tester-japanese.htm': asPage(testerReport('japanese')),
  'tester-english.xlsx': asWorkbook(testerReport('english')),
  'tester-japanese.xlsx': asWorkbook(testerReport('japanese')),
  'history-english.html': asPage(accountHistory()),
};
