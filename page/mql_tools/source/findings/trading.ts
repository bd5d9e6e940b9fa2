import { definitions } from '../reading/definitions';
import { macrosIn } from '../reading/macros';
import type { SourceView } from '../reading/view';

const SENDS = /\bOrderSend(?:Async)?\s*\(/g;
/** A request that names a position or an order closes or changes it. */
const NAMES_KNOWN = /\.\s*(?:position|order)\s*=(?!=)/g;
/** Methods are known by their names alone; the last ones only tell something. */
const OPENING_METHOD =
  /\.\s*(?!PriceOpen|TickSize|TickValue|TradeMode|TradeStops|(?:Is)?TradeAllowed|TradeExpert)\w*(?:Tick|Process|Run|Trade|Open|Buy|Sell|Entry|Signal)\w*\s*\(/;

/** The same for functions of included files. The terminal's own functions with such a word begin otherwise. */
const OPENING_FUNCTION =
  /^(?!Order|History|Position|Symbol|Account|File|Database|Copy|i[A-Z]|Is[A-Z])\w*(?:Process|Run|Trade|Open|Buy|Sell|Entry|Signal)/;

const count = (piece: string, what: RegExp): number => piece.match(what)?.length ?? 0;

/** Whether a piece of code, or a function or method of this source that it calls, passes a test. */
export function reaches(
  source: SourceView,
  piece: string,
  test: (piece: string) => boolean,
  isUnknownFit: (name: string) => boolean = () => false,
  seen = new Set<string>(),
): boolean {
  const pieces = [piece];
  // Grows with what is called.
  for (const part of pieces) {
    if (test(part)) return true;
    for (const [, isMethod, name] of part.matchAll(/(\.\s*)?\b(\w+)\s*\(/g)) {
      const bodies = definitions(source).get(name!);
      if (!bodies && !isMethod && isUnknownFit(name!)) return true;
      const call = isMethod ? `.${name}` : name!;
      if (!bodies || seen.has(call)) continue;
      seen.add(call);
      pieces.push(...bodies);
    }
  }
  return false;
}

const sendsNewOrder = (piece: string): boolean => count(piece, SENDS) > count(piece, NAMES_KNOWN);

/** Whether a piece of code may open a trade, as far as its names tell. */
export const mayOpen = (source: SourceView, piece: string): boolean =>
  reaches(
    source,
    piece,
    (part) => sendsNewOrder(part) || OPENING_METHOD.test(part),
    (name) => OPENING_FUNCTION.test(name),
  );

const TRADES = /\.\s*(?:Buy|Sell|PositionOpen|OrderOpen)\w*\s*\(/;

/** Whether it surely does, apart from what it does through `OnTick`. */
export const doesOpen = (source: SourceView, piece: string): boolean =>
  reaches(source, piece, (part) => sendsNewOrder(part) || TRADES.test(part), undefined, new Set(['OnTick']));

/** Whether the code leaves orders in the market that fill later, whatever the hour is then. */
export const placesOrders = (code: string): boolean =>
  /\.\s*(?:(?:Buy|Sell)(?:Stop|Limit)|OrderOpen)\s*\(|\bTRADE_ACTION_PENDING\b/.test(code);

const CLOSES = new RegExp(
  [
    String.raw`\bPositionClose\w*\s*\(|\bPositionModify\s*\(|\bTRADE_ACTION_SLTP\b|\.\s*position\s*=(?!=)`,
    // Functions of included files
    String.raw`\bClose(?:All|Position|Order|Trade|Deal|Basket|Buy|Sell)\w*\s*\(`,
    // Where an account holds one position for each symbol, an order the other way closes it or turns it over
    String.raw`\.\s*volume\s*=(?!=)[^;]*\bPOSITION_VOLUME\b|\.\s*(?:Buy|Sell|PositionOpen)\s*\([^;]*(?:\bPOSITION_VOLUME\b|\.\s*Volume\s*\()`,
  ].join('|'),
);

/** Whether the code closes positions or moves their stops. */
export const managesPositions = (code: string): boolean => CLOSES.test(code);

const PASSES_VOLUME = /\b(\w+\s*\()(?:[^();{}]|\([^();{}]*\))*\bPositionGetDouble\s*\(\s*POSITION_VOLUME\b/g;

/** Whether a function that sends orders is given the volume of the open position, to close it or to turn it over. */
const turnsPositionsOver = (source: SourceView, piece: string): boolean =>
  Array.from(piece.matchAll(PASSES_VOLUME)).some(([, call]) => doesOpen(source, call!));

/** Whether a piece of code closes positions or moves their stops, by itself or by what it calls. */
export const mayClose = (source: SourceView, piece: string): boolean =>
  // The terminal's own class does both, out of sight.
  /\bCExpert\b/.test(source.code) ||
  reaches(
    source,
    [piece, ...macrosIn(source).values()].join('\n'),
    (part) => managesPositions(part) || turnsPositionsOver(source, part),
  );
