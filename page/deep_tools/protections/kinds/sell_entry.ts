import { headerStart } from '../../../mql_tools/source/changes/places';
import { entryPlaces } from '../../../mql_tools/source/findings/entry_places';
import { lockFinder } from '../../../mql_tools/source/findings/locks';
import { exitsIn, managesPositions } from '../../../mql_tools/source/findings/trading';
import { statementsIn } from '../../../mql_tools/source/reading/statements';
import type { Place } from '../../../mql_tools/source/reading/view';
import { mqlPattern } from '../../../strategy/mql_pattern';
import type { Expert } from '../../source/expert';

const ENTRIES = [
  'CheckSellEntry',
  'OpenSell',
  'OpenSELL',
  'PlaceSell',
  'SendSell',
  'SendSELL',
  'SellTrade',
  'SellOrder',
  'SellEntry',
];
const SELL_CALL = /\.\s*Sell\w*\s*\(/;
const SELLS = new RegExp(`\\.\\s*type\\s*=\\s*ORDER_TYPE_SELL|${SELL_CALL.source}`);
const BUYS = /\bORDER_TYPE_BUY|\.\s*Buy\w*\s*\(/;

interface Fn {
  name: string;
  body: Place;
  code: string;
}

/** The place behind the statements that precede the sale, so that these still run. A gate there leaves no lock held. */
function beforeSale({ theirs }: Expert, { body, code }: Fn): number {
  const sale = body.start + SELLS.exec(code)!.index;
  const isLocked = lockFinder(theirs, body);
  const before = statementsIn(theirs.code, body).filter(({ end }) => end <= sale && !isLocked(end));
  return before.at(-1)?.end ?? body.start;
}

/** The position behind which no SELL is opened while a gate there is closed, or why there is none. */
export function sellEntryPlace(expert: Expert): number | string {
  const { source, theirs, isOwn } = expert;
  const functions = Array.from(theirs.bodies).flatMap(([name, body]) =>
    body === 'several' ? [] : { name, body, code: theirs.code.slice(body.start, body.end) },
  );
  const calls = ({ code }: Fn, name: string) => mqlPattern(`\\b${name}\\s*\\(`).test(code);
  const candidates = functions.filter(
    ({ name, body }) => name !== 'OnTick' && /^void\b/.test(source.code.slice(headerStart(source, body))),
  );
  const named = candidates.find(({ name }) => ENTRIES.includes(name) && functions.some((other) => calls(other, name)));
  const entry =
    named ??
    candidates.find(({ code, body }) => SELLS.test(code) && !BUYS.test(code) && !managesPositions(theirs, body));
  if (!entry) return 'the source has no function that only opens SELL trades';
  if (functions.some((other) => /hedg/i.test(other.name) && calls(other, entry.name)))
    return `hedges are opened through ${entry.name}, too`;
  if (isOwn)
    return (
      entryPlaces(source).find((place) => place >= entry.body.start && place <= entry.body.end) ?? entry.body.start
    );

  // A request of this type can also close a BUY.
  const sells = ({ code, body }: Fn) => SELL_CALL.test(code) || (SELLS.test(code) && !managesPositions(theirs, body));
  const isElsewhere = functions.some((other) => other !== entry && sells(other) && !calls(entry, other.name));
  if (isElsewhere) return `SELL trades are opened in other places than ${entry.name}, too`;
  const { start, end } = entry.body;
  const closesFrom = (place: number) => exitsIn(theirs, { start: place, end });
  // In a function that closes BUYs before it sells, the gate goes between both, so that the BUYs are still closed.
  const isAtTop = !SELLS.test(entry.code) || (named && !closesFrom(start));
  const place = isAtTop ? start : beforeSale(expert, entry);
  return closesFrom(place) ? `${entry.name} closes positions, too` : place;
}
