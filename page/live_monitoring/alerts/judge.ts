/** Raises alerts, folds lines of the same problem into one, and has the trader notified. */
import { PRODUCT } from '../../../bridge/product';
import { timeText } from '../../base/format';
import type { LiveAlert, LiveEvent, LiveState, Severity } from '../state';
import { shownTime } from '../times';
import { type AlertRule, ENGINE_RULES, HARMLESS, JOURNAL_RULES, type Rate, UNEXPLAINED } from './rules';

const MINUTE = 60_000;
/** A line within this time of the last one belongs to the same alert. */
const SAME_PROBLEM = 30 * MINUTE;
/** No rate asks for more. */
const MOST_LINES = 20;
const MAX_ALERTS = 2000;
/** An engine that left its chart may be back at once: after an update, or with the terminal. */
export const BACK_WITHIN = 3 * MINUTE;

const RANKS: Record<Severity, number> = { INFO: 1, WARNING: 2, CRITICAL: 3 };

export const isOpen = ({ handled, sev }: LiveAlert): boolean => !handled && sev !== 'INFO';

export const alertText = ({ text, n }: LiveAlert): string => (n > 1 ? `${text} (${n} times)` : text);

/** Nobody is told of what lies in the past. */
export function notify(live: LiveState, alert: LiveAlert): void {
  const { id, key, sev, action, event, history, notified, term, engine, chart } = alert;
  if (history || notified || sev === 'INFO') return;
  if (id === 'J4') {
    alert.hold ??= Date.now();
    if (Date.now() - alert.hold < BACK_WITHIN) return;
  }
  alert.notified = true;
  const about = sev === 'CRITICAL' ? 'attention' : 'notice';
  const time = shownTime(live, event.terminalId, event);
  live.notify?.({
    title: `${PRODUCT.name} — ${about}${engine && `: ${engine}`}`,
    body: alertText(alert) + (action && `\n${action}`),
    sev,
    key,
    meta: { term, engine, chart, id, time: time === undefined ? '' : timeText(time) },
  });
}

const worst = (a: Severity, b: Severity): Severity => (RANKS[b] > RANKS[a] ? b : a);

/** What so many lines within so short a time mean. The times may run either way: loaded lines can be older. */
const escalated = (sev: Severity, rates: Rate[] = [], times: number[], now: number): Severity =>
  rates
    .filter(({ n, ms }) => times.filter((time) => Math.abs(now - time) <= ms).length >= n)
    .reduce((most, rate) => worst(most, rate.sev), sev);

/** Puts an alert first in the list. */
export function open(live: LiveState, alert: LiveAlert): void {
  live.alerts.unshift(alert);
  live.alerts.length = Math.min(live.alerts.length, MAX_ALERTS);
  notify(live, alert);
}

function raise(live: LiveState, rule: AlertRule & { sev: Severity }, said: string, event: LiveEvent): void {
  const { terminalId, term, engine, chart, history, msg } = event;
  const write = (text: AlertRule['text'] = msg): string => (typeof text === 'function' ? text(said, msg) : text);
  const key = [write(rule.key), terminalId, event.kind === 'experts' ? event.src : ''].join('|');
  const now = event.t ?? Date.now();
  const isSame = (alert: LiveAlert) => alert.key === key && alert.history === history;

  let { sev } = rule;
  if (rule.quiet) {
    const place = `${history}|${key}`;
    const times = [...(live.quiet.get(place) ?? []), now].slice(-MOST_LINES);
    live.quiet.set(place, times);
    sev = escalated(sev, rule.rates, times, now);
    if (sev === rule.sev) return;
  }
  const known = live.alerts.find(
    (alert) => isSame(alert) && !alert.handled && Math.abs(now - alert.last) < SAME_PROBLEM,
  );
  if (!known) {
    if (rule.once && live.alerts.some(isSame)) return;
    const action = write(rule.action ?? '');
    const times = [now];
    open(live, {
      id: rule.id,
      key,
      sev,
      text: write(rule.text),
      action,
      n: 1,
      times,
      last: now,
      event,
      terminalId,
      term,
      engine,
      chart,
      history,
    });
    return;
  }
  known.n++;
  known.last = now;
  known.event = event;
  known.times = [...known.times, now].slice(-MOST_LINES);
  known.text = write(rule.text);
  const higher = escalated(known.sev, rule.rates, known.times, now);
  if (higher !== known.sev) {
    known.sev = higher;
    known.notified = false;
  }
  notify(live, known);
}

function isUnexplained({ kind, type, msg, rule }: LiveEvent): boolean {
  return kind === 'experts' && type === 'TERMINAL' && (!rule || Boolean(rule.bad)) && !HARMLESS.test(msg);
}

/** Finds out whether a line is a problem. */
export function judgeLine(live: LiveState, event: LiveEvent): void {
  const rules = event.kind === 'journal' ? JOURNAL_RULES : ENGINE_RULES;
  for (const rule of isUnexplained(event) ? [...rules, UNEXPLAINED] : rules) {
    const found = (!rule.source || rule.source === event.src) && rule.re.exec(event.msg);
    if (!found) continue;
    const { sev } = rule;
    if (!sev) return;
    raise(live, { ...rule, sev }, found.slice(1).find(Boolean) ?? '', event);
    if (event.type === 'TERMINAL') event.type = 'ALERT';
    return;
  }
}
