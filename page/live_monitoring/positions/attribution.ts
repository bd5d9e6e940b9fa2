/** Which engine, and which of its books, a position belongs to. */

import { readingOf } from '../intake/readings';
import type { LiveEvent, LiveState, Reading } from '../state';
import { sameLots } from './position';

const FAMILIES: [RegExp, string][] = [
  [/v7|pf8/i, 'v7'],
  [/v6/i, 'v6'],
  [/v5|vrax/i, 'v5'],
  [/v4/i, 'v4'],
  [/v3/i, 'v3'],
];

const familyOf = (engine: string): string | undefined => FAMILIES.find(([name]) => name.test(engine))?.[1];

interface Owner {
  engine: string;
  book: string;
}

/** An engine signs its orders: "v7-B2-Trend", "GOLD_v5". Without a sign it is the one that opened a trade last. */
export function ownerOf({ families, entry }: Reading, comment: string): Owner {
  const [, family = '', book = ''] = /^(v[3-7])-([a-z0-9]+-[a-z]+)/i.exec(comment) ?? /_(v\d)/i.exec(comment) ?? [];
  return { engine: families[family.toLowerCase()] || entry.engine, book: book || entry.book };
}

const AT_ONCE = 2000;

/** The Journal is read first: an engine's line about its trade comes after the position, which had to be guessed. */
function claim({ pos }: LiveState, { terminalId, t, engine, info }: LiveEvent, book: string): void {
  const { ticket, side, lots } = info;
  for (const position of pos.values()) {
    if (position.terminalId !== terminalId || position.signed) continue;
    const isMeant = ticket
      ? position.ticket === ticket
      : Math.abs((position.opened.t ?? 0) - (t ?? 0)) <= AT_ONCE &&
        (!side || position.side === side) &&
        (!lots || sameLots(position.lots, lots));
    if (isMeant) Object.assign(position, { engine, book });
  }
}

/** Remembers from an engine's line what tells later whose positions are. */
export function attribute(live: LiveState, event: LiveEvent): void {
  const { terminalId, history, engine, type, info } = event;
  const reading = readingOf(live, terminalId, history);
  const family = familyOf(engine);
  if (type === 'ENTRY') {
    const { entry } = reading;
    reading.entry = { engine, book: info.book || (entry.engine === engine ? entry.book : '') };
    if (family) reading.families[family] = engine;
    claim(live, event, reading.entry.book);
  } else if (family) reading.families[family] ??= engine;
  if (type === 'STOPMOVE') reading.moveReason = info.reason ?? '';
}
