/** For tests: a Strategy Tester report as the terminal writes it: spanned cells, blank rows, grouped amounts. */
import { html } from '../../base/html';
import type { Grid } from '../read/grid';

/** A cell, or a text over several columns. */
type Cell = string | [text: string, columns: number];

export interface SampleReport {
  symbol?: string;
  period?: string;
  deposit?: string;
  inputs?: string[];
  netProfit?: string;
  profitFactor?: string;
  drawdown?: string;
  sharpe?: string;
  totalTrades?: string;
  deals?: string[][];
  /** Another language than English: neither label nor heading can be read. */
  foreign?: boolean;
}

/** A row of the Deals table: time, type, direction, volume, price, commission, swap, profit, balance, comment. */
export function deal(time: string, type: string, ...rest: string[]): string[] {
  const [dir, vol, price, ...money] = rest;
  const symbol = type === 'balance' ? '' : 'XAUUSD';
  return [time, '1', symbol, type, dir!, vol!, price!, '7', ...money, ...(money.length < 5 ? [''] : [])];
}

const HEADING = 'Time,Deal,Symbol,Type,Direction,Volume,Price,Order,Commission,Swap,Profit,Balance,Comment'.split(',');

function reportRows({
  symbol = 'XAUUSD',
  period = 'H1 (2024.01.01 - 2024.02.01)',
  deposit = '10 000.00',
  inputs = ['InpLots=0.10'],
  netProfit = '0.00',
  profitFactor = '2.57',
  drawdown = '1 496.36 (1.46%)',
  sharpe = '12.35',
  totalTrades = '0',
  deals = [],
  foreign,
}: SampleReport): Cell[][] {
  const word = (english: string) => (foreign ? `語${english.length}` : english);
  const row = (label: string, value: string): Cell[] => [
    [label && word(label), 3],
    [value, 10],
  ];
  return [
    [[word('Strategy Tester Report'), 13]],
    [['Broker (Build 5602)', 13]],
    [''],
    [[word('Settings'), 13]],
    row('Expert:', 'Trend_Surfer'),
    row('Symbol:', symbol),
    row('Period:', period),
    ...inputs.map((input, at) => row(at ? '' : 'Inputs:', input)),
    row('Initial Deposit:', deposit),
    row('Leverage:', '1:100'),
    [''],
    [[word('Results'), 13]],
    [[word('Total Net Profit:'), 3], netProfit, [word('Balance Drawdown Maximal:'), 3], drawdown],
    [[word('Profit Factor:'), 3], profitFactor, [word('Sharpe Ratio:'), 3], sharpe],
    [[word('Total Trades:'), 3], totalTrades, [word('Short Trades (won %):'), 3], '0 (0.00%)'],
    [[word('Deals'), 13]],
    HEADING.map(word),
    ...deals,
  ];
}

export const sampleGrid = (report: SampleReport): Grid =>
  reportRows(report).map((row) =>
    row.flatMap((cell) => (typeof cell === 'string' ? [cell] : new Array<string>(cell[1]).fill(cell[0]))),
  );

export const sampleHtml = (report: SampleReport): string =>
  html`<html><head><title>Report</title></head><body><table>${reportRows(report).map(
    (row) =>
      html`<tr>${row.map((cell) => (typeof cell === 'string' ? html`<td>${cell}</td>` : html`<td colspan="${cell[1]}">${cell[0]}</td>`))}</tr>`,
  )}</table></body></html>`.text;

/** UTF-16 with its mark, as the terminal saves it. */
export const utf16 = (text: string): Buffer => Buffer.from(`\ufeff${text}`, 'utf16le');
