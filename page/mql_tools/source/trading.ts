import type { SourceView } from './view';

const SENDS = /\bOrderSend(?:Async)?\s*\(/g;
/** A request that names a position closes or changes it. */
const NAMES_POSITION = /\.\s*position\s*=(?!=)/g;
/** Methods are known by their names alone; the last ones only tell something. */
const OPENING_METHOD =
  /\.\s*(?!PriceOpen|TickSize|TickValue|TradeMode|TradeStops)\w*(?:Tick|Process|Run|Trade|Open|Buy|Sell|Entry|Signal)\w*\s*\(/;

/** The same for functions of included files. The terminal's own functions with such a word begin otherwise. */
const OPENING_FUNCTION =
  /^(?!Order|History|Position|Symbol|Account|File|Database|Copy|i[A-Z]|Is[A-Z])\w*(?:Process|Run|Trade|Open|Buy|Sell|Entry|Signal)/;

const count = (piece: string, what: RegExp): number => piece.match(what)?.length ?? 0;

const opens = (piece: string): boolean =>
  count(piece, SENDS) > count(piece, NAMES_POSITION) || OPENING_METHOD.test(piece);

/** Whether a piece of code, or a function that it calls, may open a trade. */
export function mayOpen(source: SourceView, piece: string, seen = new Set<string>()): boolean {
  if (opens(piece)) return true;
  return Array.from(piece.matchAll(/(?<!\.\s*)\b(\w+)\s*\(/g), ([, name]) => name!).some((name) => {
    if (seen.has(name)) return false;
    seen.add(name);
    const body = source.bodies.get(name);
    if (!body) return OPENING_FUNCTION.test(name);
    return body === 'several' || mayOpen(source, source.code.slice(body.start, body.end), seen);
  });
}

const CLOSES = /\bPositionClose\w*\s*\(|\bPositionModify\s*\(|\bTRADE_ACTION_SLTP\b|\.\s*position\s*=(?!=)|\bCExpert\b/;

/** Whether the code closes positions or moves their stops; the terminal's `CExpert` does both. */
export const managesPositions = (code: string): boolean => CLOSES.test(code);
