import type { Trade } from '../types';
import { merged, type Tally, tally, tallyBy, winShare, worthLeavingOut } from './tally';

const span = (from: number, hours: number): number[] => Array.from({ length: hours }, (_, at) => (from + at) % 24);

/** They overlap: a trade counts in each session that was open at its entry. In hours, a later one covers an earlier. */
export const SESSIONS = [
  { name: 'Sydney', tone: 'blue', hours: span(22, 9) },
  { name: 'Tokyo', tone: 'amber', hours: span(0, 9) },
  { name: 'London', tone: 'green', hours: span(7, 9) },
  { name: 'New York', tone: 'violet', hours: span(13, 9) },
] as const;

export type Session = (typeof SESSIONS)[number];

export const HOURS = span(0, 24);
const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'] as const;

/** Minutes from entry to exit, each up to but not including `below`. */
interface HoldBucket {
  label: string;
  from: number;
  below: number;
}

const buckets = (...list: [label: string, below: number][]): HoldBucket[] =>
  list.map(([label, below], at) => ({ label, from: list[at - 1]?.[1] ?? 0, below }));

/** Whatever fits nowhere counts as the longest. */
const HOLD_BUCKETS = buckets(
  ['<15 min', 15],
  ['15–60 min', 60],
  ['1–4 hr', 240],
  ['4–24 hr', 1440],
  ['>24 hr', Number.POSITIVE_INFINITY],
);

/** Whatever fits nowhere is left out. */
const FINE_HOLD_BUCKETS = buckets(
  ['< 5 min', 5],
  ['5–15 min', 15],
  ['15–30 min', 30],
  ['30–60 min', 60],
  ['1–2 hr', 120],
  ['2–6 hr', 360],
  ['6–24 hr', 1440],
  ['> 24 hr', 99999],
);

export const byHour = (trades: readonly Trade[]) => tallyBy(trades, HOURS, ({ hour }) => hour);

export const byWeekday = (trades: readonly Trade[]) => tallyBy<string>(trades, WEEKDAYS, ({ dow }) => dow);

export const bySession = (trades: readonly Trade[]): (Tally & { session: Session })[] =>
  SESSIONS.map((session) => ({
    session,
    ...tally(trades.filter(({ hour }) => session.hours.includes(hour))),
  }));

export const byHold = (trades: readonly Trade[]) =>
  tallyBy(
    trades,
    HOLD_BUCKETS,
    ({ hold_min }) => HOLD_BUCKETS.find(({ below }) => hold_min < below) ?? HOLD_BUCKETS.at(-1)!,
  );

export const byFineHold = (trades: readonly Trade[]) =>
  tallyBy(trades, FINE_HOLD_BUCKETS, ({ hold_min }) =>
    FINE_HOLD_BUCKETS.find(({ from, below }) => hold_min >= from && hold_min < below),
  );

type Keyed<K> = Tally & { key: K };

/** Worth proposing to traders whose losses lie outside: the last hour is excluded. */
export const TRADING_DAY = { from: 7, to: 22 };

interface TimeFindings {
  /** All trades, where they lost and no hour earned: then no other advice about hours helps. */
  hopeless?: Tally;
  toxic: Keyed<number>[];
  best: Keyed<number>[];
  weakDays: Keyed<string>[];
  /** The hour that lost most; nothing when no hour lost, or none earned. */
  worst?: Keyed<number>;
  /** The hours outside the trading day, the worst among them; only if they lost together. */
  outsideDay?: Tally;
  /** All hours but the best ones; only if they lost together. */
  others?: Tally;
}

const ifLost = (hours: readonly Tally[]): Tally | undefined => {
  const all = merged(hours);
  return all.net < 0 ? all : undefined;
};

export function timeFindings(trades: readonly Trade[]): TimeFindings {
  const hours = byHour(trades);
  const hopeless = hours.some(({ net }) => net > 0) ? undefined : ifLost(hours);
  const lowest = hours.reduce((low, hour) => (hour.net < low.net ? hour : low));
  const worst = lowest.net < 0 && !hopeless ? lowest : undefined;
  const best = hours.filter((hour) => hour.n >= 3 && winShare(hour) > 0.45 && hour.net > 0);
  const outside = hours.filter(({ key }) => key < TRADING_DAY.from || key >= TRADING_DAY.to);
  return {
    hopeless,
    toxic: worthLeavingOut(hours, (hour) => hour.n >= 3 && winShare(hour) < 0.2 && hour.net < 0),
    best,
    weakDays: worthLeavingOut(byWeekday(trades), (day) => day.n >= 5 && winShare(day) < 0.25 && day.net < 0),
    worst,
    outsideDay: worst && outside.includes(worst) ? ifLost(outside) : undefined,
    others: ifLost(hours.filter((hour) => !best.includes(hour))),
  };
}
