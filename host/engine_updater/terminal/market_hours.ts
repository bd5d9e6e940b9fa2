import { CURRENCY } from '../../../bridge/currencies';

const [SUNDAY, FRIDAY, SATURDAY] = [0, 5, 6];
const WEEK = 7 * 24 * 3600;

/** Whether currencies, metals, indices and oil rest, by the clock in UTC. */
export function isWeekend(now: number): boolean {
  const time = new Date(now);
  const [day, hour] = [time.getUTCDay(), time.getUTCHours()];
  return day === SATURDAY || (day === SUNDAY && hour < 20) || (day === FRIDAY && hour >= 23);
}

/** Brokers add to these what they like, such as "m" or ".std"; what they add to tether and weekend prices is no such thing. */
const RESTING = new RegExp(
  `^(?:(?:XAU|XAG|XPT|XPD|${CURRENCY})(?:${CURRENCY})|GOLD|SILVER|US30|US100|US500|USTEC|NAS100|SPX500|GER40|DE40|` +
    'UK100|JP225|USOIL|UKOIL|XTIUSD|XBRUSD)(?!.*we?e?k)(?:[a-z]{1,5}|[^A-Za-z\\d][A-Za-z]{0,5})?$',
);

/** Whether nobody trades the symbol at weekends. One that is not known may be traded at any time. */
export const restsAtWeekends = (symbol: string): boolean => RESTING.test(symbol);

/** The next Sunday, 22:00 UTC, in seconds. */
export function nextWeekendOpen(now: number): number {
  const time = new Date(now);
  const date = time.getUTCDate() + ((7 - time.getUTCDay()) % 7);
  const open = Date.UTC(time.getUTCFullYear(), time.getUTCMonth(), date, 22) / 1000;
  return open * 1000 > now ? open : open + WEEK;
}
