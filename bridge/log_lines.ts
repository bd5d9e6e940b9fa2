/** A line of a day log. It has a time and no date: the file's name is the date. */
export interface DayLine {
  /** The computer's clock, as "23:59:59.123". */
  time: string;
  /** "Terminal", "Experts" …, or an engine and its chart: "Trend (EURUSD,M5)". */
  source: string;
  message: string;
}

/** The columns of a day log's line; nothing when it is another kind of line. */
export function splitLine(line: string): DayLine | undefined {
  const fields = line.split('\t');
  const [, , time, source, message] = fields;
  if (message === undefined || !/^\d\d:\d\d:\d\d/.test(time!)) return undefined;
  return { time: time!, source: source!, message: fields.length > 5 ? fields.slice(4).join('\t') : message };
}

/** An engine's message without the makers' work tags, and with single blanks. */
export const cleanMessage = (message: string): string =>
  message
    .replace(/\[ZT-[A-Z0-9-]*\]\s*|\s*\(ZT-[^)]*\)/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** "MetaTrader 5 x64 build 5200 started for MetaQuotes Ltd." */
export const isTerminalStart = ({ source, message }: DayLine): boolean =>
  source === 'Terminal' && /\bstarted for\b/.test(message);

/** The source of lines that this application has written, not a terminal. */
const OWN = '(App)';

/** The computer shuts down, for example, and the terminal has no time to take its engines from their charts. */
export const isSystemShutdown = ({ source, message }: Pick<DayLine, 'source' | 'message'>): boolean =>
  (source === 'System' || source === OWN) && message.startsWith('terminal stopped due to');

/** Stands for the line that a terminal could not write, since its computer lost power. */
export const powerCutLine = (time: string): string =>
  ['QV', 0, time, OWN, 'terminal stopped due to a sudden end of the computer'].join('\t');

/**
 * Whether a line tells that the terminal has closed. It is not always the Journal's last line: "stopped with 0" and the
 * lines of the terminal's services can follow.
 */
export const isTerminalExit = (line: DayLine): boolean =>
  (line.source === 'Terminal' && line.message.startsWith('exit with code')) || isSystemShutdown(line);

/** From before Christmas until after New Year a computer may be off, and its engines are expected back after that. */
export const LONGEST_HOLIDAY = 21 * 86_400_000;

export interface ChartChange {
  name: string;
  symbol: string;
  timeframe: string;
  change: 'loaded successfully' | 'removed';
}

/** "expert DHL(1) (US30.cash,M5) removed" */
export const readChartChange = (message: string): ChartChange | undefined =>
  /^expert (?<name>.+) \((?<symbol>[^(),]+),(?<timeframe>\w+)\) (?<change>loaded successfully|removed)/i.exec(message)
    ?.groups as ChartChange | undefined;

export const ENGINE_SESSION = /^ENGINE SESSION:/;
export const ENGINE_BANNER = /^(?:QV_GP Portfolio EA|QV-Roruduzev v[67]-Multi-(?:Strategy|Portfolio) Engine - )/;

/** What an engine prints once it is ready on its chart. "Loaded successfully" says less: it may fail right after. */
export function isEngineStart(message: string): boolean {
  const text = cleanMessage(message);
  return ENGINE_SESSION.test(text) || ENGINE_BANNER.test(text);
}

/** The name that all copies of a build share: "Trend" of "Trend_r184b". */
export const buildRoot = (name: string): string => name.replace(/_r\d+[a-z]?$/i, '');
