/** Some bars of a text export, read as `py_engine/text_export.py` reads them all; the accepted lines stand there. */
import { stretches } from './stretches';
import type { Bar } from './types';

/** Where the fields of a line stand. */
interface Columns {
  day: number;
  clock?: number;
  prices: number[];
  spread: number;
}

const PRICES = ['open', 'high', 'low', 'close'];
const TIMES = ['date', 'time', 'datetime', 'timestamp'];

const fieldsOf = (line: string): string[] => line.split(line.includes('\t') ? '\t' : ',').map((field) => field.trim());

function titled(line: string): Columns | undefined {
  const titles = fieldsOf(line.toLowerCase()).map((title) => title.replace(/[^a-z]/g, ''));
  const prices = PRICES.map((price) => titles.indexOf(price));
  if (prices.includes(-1)) return undefined;
  const [day = 0, clock] = TIMES.map((time) => titles.indexOf(time)).filter((place) => place >= 0);
  return { day, clock, prices, spread: titles.indexOf('spread') };
}

function inStatedOrder([first = '', second = '']: string[]): Columns {
  const hasClock = second.includes(':') && !first.includes(':');
  const at = hasClock ? 2 : 1;
  return { day: 0, clock: hasClock ? 1 : undefined, prices: [at, at + 1, at + 2, at + 3], spread: at + 6 };
}

/** Of "2025.01.02", "2025-01-02 01:00" or a number of seconds since 1970. */
function secondsOf(text: string): number | undefined {
  const [, year, month, day, hour = 0, minute = 0, second = 0] =
    /^(\d{4})[./-](\d\d?)[./-](\d\d?)(?: +(\d\d?):(\d\d?)(?::(\d\d?))?)?$/.exec(text) ?? [];
  if (year) return Date.UTC(+year, +month! - 1, +day!, +hour, +minute, +second) / 1000;
  const seconds = Number(text);
  return seconds > 3e7 && seconds < 5e9 ? Math.trunc(seconds) : undefined;
}

function barIn(line: string, columns?: Columns): Bar | undefined {
  const fields = fieldsOf(line);
  const { day, clock, prices: places, spread } = columns ?? inStatedOrder(fields);
  const time = secondsOf(clock === undefined ? (fields[day] ?? '') : `${fields[day]} ${fields[clock]}`);
  const prices = places.map((place) => Number(fields[place]));
  const [, high, low] = prices as [number, number, number];
  return time !== undefined && high >= low && prices.every((price) => price > 0)
    ? { time, prices, spread: Number(fields[spread] || 0) }
    : undefined;
}

/** Titles written for other lines, unless they bring the prices into an order of their own. */
const areForOthers = (titles: Columns, lines: readonly string[]): boolean =>
  titles.prices.every((place, at) => !at || place > titles.prices[at - 1]!) &&
  !lines.slice(0, 9).some((line) => barIn(line, titles));

/** Headings begin with something else. */
const ROWS = /^[^\S\r\n]*\d.*/gm;
/** In characters. */
const STRETCH = 4000;

function columnsOf(text: string): Columns | undefined {
  const titles = titled(/\S.*/.exec(text)?.[0] ?? '');
  return titles && areForOthers(titles, text.slice(0, STRETCH).match(ROWS) ?? []) ? undefined : titles;
}

const areInOrder = (bars: readonly Bar[]): boolean => bars.every(({ time }, at) => !at || time >= bars[at - 1]!.time);

/** Of a text that is not in the order of time all bars: its first and last days may stand anywhere. */
export function textBars(text: string): Iterable<Bar> {
  const some = [...barsIn(text, stretches(text.length, STRETCH))];
  return areInOrder(some) ? some : barsIn(text, [[0, text.length]]);
}

/** One by one: a million would fill the memory. */
function* barsIn(text: string, parts: readonly [from: number, to: number][]): Generator<Bar> {
  const columns = columnsOf(text);
  const lineEnd = text.includes('\n') ? '\n' : '\r';
  for (const [from, to] of parts) {
    const start = from && text.indexOf(lineEnd, from) + 1;
    const end = to === text.length ? to : text.lastIndexOf(lineEnd, to);
    for (const [line] of text.slice(start, end).matchAll(ROWS)) {
      const bar = barIn(line, columns);
      if (bar) yield bar;
    }
  }
}
