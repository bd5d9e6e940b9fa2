/** After a terminal restarted: are all engines back? */
import { buildRoot } from '../../../bridge/log_lines';
import type { LiveEvent, LiveState, Presence, Reading } from '../state';
import { isOpen, notify, open } from './judge';

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
/** So far the terminal's log must have run on, unless patience ends. */
const LOG_RUNS = 2 * MINUTE;
const PATIENCE = 2.5 * MINUTE;
/** At the start of watching the engines' logs come after the terminal's. */
const ALL_READ = 10_000;

export function noteRestart(reading: Reading, event: LiveEvent): void {
  const { t } = event;
  const known = reading.restart;
  if (t !== undefined && !(known && Math.abs(known.t - t) <= MINUTE)) reading.restart = { t, event };
}

/** The engines that ran until the restart, were not taken from their charts by hand, and have not come back. */
function missing(engines: Presence[], restart: number): Presence[] {
  const runsAgain = ({ times }: Presence) => times.some((time) => time > restart);
  return engines.filter((engine) => {
    const last = engine.times.findLast((time) => time < restart);
    if (last === undefined || restart - last > DAY || runsAgain(engine)) return false;
    if (engine.removed > last && engine.removed < restart) return false;
    return !engines.some(
      (other) => other.chart === engine.chart && buildRoot(other.name) === buildRoot(engine.name) && runsAgain(other),
    );
  });
}

function alertMissing(live: LiveState, event: LiveEvent, { name, chart }: Presence): void {
  const { terminalId, term, history, t = 0 } = event;
  const key = `missing:${name} (${chart})|${terminalId}`;
  // A loaded day has alerts of its own, of which nobody was notified.
  if (live.alerts.some((alert) => alert.key === key && alert.history === history && !alert.handled)) return;
  open(live, {
    id: 'J3',
    key,
    sev: 'CRITICAL',
    text: `${name} is no longer running on ${chart.replace(',', ' ')} after MetaTrader 5 restarted.`,
    action: `Open that chart and re-apply the chart template for ${name} (Charts → Templates), or attach the engine again from Navigator.`,
    n: 1,
    times: [t],
    last: t,
    event,
    terminalId,
    term,
    engine: name,
    chart,
    history,
  });
}

function judgeRestart(live: LiveState, { restart, latest, loading }: Reading): void {
  if (!restart || restart.checked || loading) return;
  restart.seenAt ??= Date.now();
  if (Date.now() - restart.seenAt < (latest - restart.t < LOG_RUNS ? PATIENCE : ALL_READ)) return;
  restart.checked = true;
  const engines = [...(live.active.get(restart.event.terminalId)?.values() ?? [])];
  for (const engine of missing(engines, restart.t)) alertMissing(live, restart.event, engine);
}

/** What only time can tell; to be called every few seconds. */
export function judgeAbsence(live: LiveState): void {
  for (const alert of live.alerts) if (alert.id === 'J4' && isOpen(alert)) notify(live, alert);
  for (const reading of live.readings.values()) judgeRestart(live, reading);
}
