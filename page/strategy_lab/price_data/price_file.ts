/** The price file that the next run works on: the one that the user chose, else the one from the Data folder. */
import { byId, setMarkup } from '../../base/dom';
import { html } from '../../base/html';
import { decodeText } from '../../base/text_file';
import { showSymbolNote } from '../card/symbol_note';
import { FieldFault } from '../fault';
import { PYE } from '../state';
import { showHint } from '../status';
import { dayKey, dayKeyOf, offerDays } from './day_window';
import { isPacked, timeframeInName } from './file_names';
import { marketText } from './market';
import { packedTimes, readPackedHeader, tickCoverage } from './packed_header';
import { outerBars, textTimes } from './text_bars';
import type { Coverage, PriceFile } from './types';

const chooser = () => byId<HTMLInputElement>('pyeCsv')!;

export const chosenFile = (): File | undefined => chooser().files?.[0];

/** From now on the Data folder's file counts. */
export function forgetChosenFile(): void {
  chooser().value = '';
}

export const hasPrices = (): boolean => Boolean(chosenFile() || PYE.autoCsv);

export const priceFile = (name: string, bytes: Uint8Array): PriceFile =>
  isPacked(name) ? { name, bytes } : { name, text: decodeText(bytes) };

export async function readChosenFile(file: File): Promise<PriceFile> {
  try {
    return priceFile(file.name, new Uint8Array(await file.arrayBuffer()));
  } catch {
    throw new FieldFault('Could not read the file.', ['pyeCsv']);
  }
}

/** What the next run works on. */
export async function readPrices(): Promise<PriceFile> {
  const file = chosenFile();
  if (file) return readChosenFile(file);
  if (PYE.autoCsv) return PYE.autoCsv;
  throw new FieldFault('Choose a price-data file first (CSV or .qvp).', ['pyeCsv']);
}

const TIMEFRAMES: Record<number, string> = { 60: 'M1', 300: 'M5', 900: 'M15', 1800: 'M30', 3600: 'H1', 14400: 'H4' };
const SAMPLE = 2000;

/** In seconds. */
function commonestDistance(times: readonly number[]): number | undefined {
  const counts = new Map<number, number>();
  for (const [at, time] of times.entries()) {
    const distance = Math.abs(time - (times[at - 1] ?? time));
    if (distance) counts.set(distance, (counts.get(distance) ?? 0) + 1);
  }
  return [...counts].sort(([, a], [, b]) => b - a)[0]?.[0];
}

/** As the name says, else as far apart as most bars are. Nothing for a file in which no bars can be seen. */
function timeframeOf(file: PriceFile): string | undefined {
  const named = timeframeInName(file.name);
  if (named) return named;
  const header = 'bytes' in file ? readPackedHeader(file.bytes) : undefined;
  const times = 'text' in file ? textTimes(file.text, SAMPLE) : header ? packedTimes(file.bytes, header, SAMPLE) : [];
  const distance = commonestDistance(times);
  if (!distance) return undefined;
  const timeframe = TIMEFRAMES[distance];
  if (timeframe) return timeframe;
  const kind = distance === 86400 ? 'daily bars' : `bars of ${distance / 60} minutes`;
  throw new FieldFault(
    `${file.name} holds ${kind}. The Lab works on ${Object.values(TIMEFRAMES).join(', ').replace(', H4', ' and H4')} bars.`,
    ['pyeCsv'],
  );
}

/** Says how much of a packed file carries ticks. */
function showTickBadge(coverage?: Coverage): void {
  const badge = byId('pyeTbBadge')!;
  badge.hidden = false;
  if (!coverage)
    badge.textContent = 'Intrabar tick data: none (v1 file) — an armed run falls back to the bar model, and says so.';
  else if (!coverage.enriched)
    badge.textContent = `Intrabar tick data: file is v${coverage.version} but carries no enriched bars.`;
  else
    setMarkup(
      badge,
      html`Intrabar tick data: <b>${coverage.pct.toFixed(2)}%</b> of ${coverage.n.toLocaleString()} bars enriched (DUDORU v${coverage.version}).`,
    );
}

/** Bounds the date pickers by what the file holds, and says what ticks it has. */
function showSpan(file: PriceFile): void {
  if ('text' in file) {
    PYE.tickbarCov = null;
    byId('pyeTbBadge')!.hidden = true;
    const [first, last] = outerBars(file.text).map((line) => dayKey(line ?? ''));
    offerDays(first, last);
    return;
  }
  const header = readPackedHeader(file.bytes);
  if (!header?.n) return;
  const coverage = tickCoverage(file.bytes);
  PYE.tickbarCov = coverage ?? null;
  showTickBadge(coverage);
  offerDays(dayKeyOf(header.t0), dayKeyOf(header.tLast));
}

/**
 * Sets the card to a file that runs will use: its timeframe, then its days. The answer is the timeframe, if the file
 * tells it. Bars that the Lab can't work on are refused, and nothing changes.
 */
export function followFile(file: PriceFile): string | undefined {
  const timeframe = timeframeOf(file);
  if (timeframe) byId<HTMLSelectElement>('pyeTf')!.value = timeframe;
  showSpan(file);
  showHint('pyeMarketHint', marketText(file));
  showSymbolNote(file.name);
  return timeframe;
}
