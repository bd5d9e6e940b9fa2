const [SUNDAY, FRIDAY, SATURDAY] = [0, 5, 6];
const WEEK = 7 * 24 * 3600;

/** Whether no symbol is traded anywhere, by the clock in UTC. */
export function isMarketClosed(now: number): boolean {
  const time = new Date(now);
  const [day, hour] = [time.getUTCDay(), time.getUTCHours()];
  return day === SATURDAY || (day === SUNDAY && hour < 20) || (day === FRIDAY && hour >= 23);
}

/** The next Sunday, 22:00 UTC, in seconds. */
export function nextWeekendOpen(now: number): number {
  const time = new Date(now);
  const date = time.getUTCDate() + ((7 - time.getUTCDay()) % 7);
  const open = Date.UTC(time.getUTCFullYear(), time.getUTCMonth(), date, 22) / 1000;
  return open * 1000 > now ? open : open + WEEK;
}
