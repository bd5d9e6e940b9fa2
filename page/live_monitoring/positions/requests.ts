/**
 * What a terminal has asked of its server. It writes each request, mostly also that it was accepted, and at last that
 * the order is done. Several engines can trade within one second, so requests wait in a queue.
 */
import { REFUSED } from '../intake/activities';
import type { Info, LiveEvent, Reading, Request } from '../state';
import { sameLots } from './position';

/** Each kind of line has all that is read of it here. */
export type Said = Required<Info>;

const MAX_REQUESTS = 200;

/** The most certain first. */
const STANDINGS: Request['standing'][] = ['accepted', 'sent', 'refused'];

const textOf = ({ msg }: LiveEvent): string => msg.replace(': accepted ', ': ');

function add({ requests }: Reading, event: LiveEvent, said: Said, standing: Request['standing']): void {
  const { account, side, lots, sym, sl, tp, ticket = '', way = '' } = said;
  requests.push({ text: textOf(event), standing, account, side, lots, sym, sl, tp, ticket, way });
  if (requests.length > MAX_REQUESTS) requests.shift();
}

export const ask = (reading: Reading, event: LiveEvent, said: Said): void => add(reading, event, said, 'sent');

/** Changes of stops are accepted, too; they need no queue. */
export function accept(reading: Reading, event: LiveEvent, said: Said): void {
  if (!said.side) return;
  const text = textOf(event);
  const alike = reading.requests.filter((request) => request.text === text);
  const known =
    alike.find(({ standing }) => standing === 'sent') ?? alike.find(({ standing }) => standing === 'refused');
  if (known) known.standing = 'accepted';
  else add(reading, event, said, 'accepted');
}

/** "market buy 0.1 EURUSD, close #7 …" closes, and begins with "market buy 0.1 EURUSD". */
const isCloseIn = (words: string, { text, ticket }: Request): boolean =>
  Boolean(ticket) && text.startsWith(words) && /^[ ,]/.test(text.slice(words.length));

/**
 * A refusal may leave out which position was to be closed. It may also stand for a request that was never written, and
 * name one that another chart sent in the same words: so what is refused only comes last.
 */
export function refuse({ requests }: Reading, { msg }: LiveEvent): void {
  const { account, request } = REFUSED.exec(msg)?.groups ?? {};
  if (!request) return;
  const text = `'${account}': ${request}`;
  const waiting = requests.filter(({ standing }) => standing !== 'refused');
  const refused =
    waiting.find((request) => request.text === text) ?? waiting.find((request) => isCloseIn(text, request));
  if (refused) refused.standing = 'refused';
}

/** The request that an order has done. A close may look like an opening, so closes are tried first. */
export function takeAnswered({ requests }: Reading, { account, side, lots, sym, way }: Said): Request | undefined {
  const alike = requests.filter(
    (request) =>
      request.account === account &&
      request.side === side &&
      request.sym === sym &&
      request.way === way &&
      sameLots(request.lots, lots),
  );
  for (const standing of STANDINGS) {
    const likely = alike.filter((request) => request.standing === standing);
    const answered = likely.find(({ ticket }) => ticket) ?? likely[0];
    if (!answered) continue;
    requests.splice(requests.indexOf(answered), 1);
    return answered;
  }
  return undefined;
}
