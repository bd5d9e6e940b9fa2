import type { Place, SourceView } from '../../source/view';

/** What authors call to look after open positions, in the order in which a gate may follow them. */
const MANAGEMENT = [
  'ManageTrailingStops',
  'CheckEquityFloor',
  'ManageOpen',
  'ManageTrailingStop',
  'UpdateTrailingStops',
];
const CALLS = new RegExp(`\\b(?:${MANAGEMENT.join('|')})\\s*\\(\\s*\\)\\s*;`, 'g');

/** Methods are known by their names alone. */
const OPENS = /\bOrderSend(?:Async)?\s*\(|\.\s*\w*(?:Tick|Process|Run|Trade|Open|Buy|Sell|Entry|Signal)\w*\s*\(/;
/** A request that names a position closes or changes it. */
const CHANGES = /\.\s*position\s*=/;

/** Whether a piece of code, or a function that it calls, may open a trade. */
function mayOpen(source: SourceView, piece: string, seen = new Set<string>()): boolean {
  if (OPENS.test(piece) && !CHANGES.test(piece)) return true;
  return [...piece.matchAll(/\b(\w+)\s*\(/g)].some(([, name]) => {
    if (!source.defines(name!) || seen.has(name!)) return false;
    seen.add(name!);
    const body = source.body(name!);
    if (!body) return true;
    return mayOpen(source, source.code.slice(body.start, body.end), seen);
  });
}

/** The same code, with blanks for what stands in inner braces. */
function outerCode(code: string): string {
  let depth = 0;
  return code.replace(/./gs, (sign) => {
    if (sign === '}') depth--;
    const isInner = depth > 0;
    if (sign === '{') depth++;
    return isInner ? ' ' : sign;
  });
}

/**
 * Behind the calls in `OnTick` that look after open positions, so that a gate there leaves them alone. A call that
 * comes after new trades, or belongs to an `if` with an `else`, does not count.
 */
export function behindManagement(source: SourceView, { start, end }: Place): number {
  const outer = outerCode(source.code.slice(start, end));
  let place = 0;
  for (const name of MANAGEMENT) {
    const call = new RegExp(`\\b${name}\\s*\\(\\s*\\)\\s*;(?!\\s*else\\b)`, 'g');
    call.lastIndex = place;
    const found = call.exec(outer);
    if (!found) continue;
    const between = source.code.slice(start + place, start + found.index).replace(CALLS, '');
    if (!mayOpen(source, between)) place = found.index + found[0].length;
  }
  return start + place;
}
