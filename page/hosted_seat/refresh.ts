import type { LocalEngine, SeatReply, SeatStatus } from '../../bridge/seat';
import { isOpen } from '../base/cover';
import { feedLiveMonitor } from './live_lines';
import { drawDot, drawPanel } from './panel';
import { MISSING, OFFLINE, seatCall } from './seat_call';
import { offersOf, seat } from './state';

/** Without a word about the seat, what is known of it stays on the screen. */
const tellsNothing = ({ ok, code }: SeatReply): boolean => ok === false && code !== OFFLINE && code !== MISSING;

function take(reply: SeatStatus): void {
  if (!(seat.st && tellsNothing(reply))) seat.st = reply;
  const lines = reply.lines ?? [];
  seat.lastLine = lines.at(-1) ?? seat.lastLine;
  feedLiveMonitor(lines);
}

async function loadOffers(): Promise<void> {
  const { engines } = await seatCall<SeatReply & { engines?: LocalEngine[] }>('engines');
  seat.offers = offersOf(engines ?? []);
  drawPanel(false);
}

let running: Promise<void> | undefined;
let isFull = false;

async function refresh(): Promise<void> {
  take(await seatCall<SeatStatus>('status'));
  running = undefined;
  const full = isFull;
  isFull = false;
  drawDot();
  drawPanel(full);
  if (full && seat.st?.here) await loadOffers();
}

/** One at a time; a `full` one, which also looks for engines to attach, makes the running one full. */
export function seatRefresh(full = false): Promise<void> {
  isFull ||= full;
  running ??= refresh();
  return running;
}

/** After the seat has come or gone: an answer that was on its way may be of before. */
export async function refreshAnew(): Promise<void> {
  await running;
  await seatRefresh(true);
}

export const refreshIn = (seconds: number): void => void setTimeout(seatRefresh, seconds * 1000);

let timer: ReturnType<typeof setInterval> | undefined;

export function armTimer(): void {
  clearInterval(timer);
  const tick = () => {
    // The engines go on trading while the service cannot be reached.
    if (isOpen('seat') || seat.st?.here || seat.st?.code === OFFLINE) void seatRefresh();
  };
  timer = setInterval(tick, isOpen('seat') ? 10_000 : 30_000);
}
