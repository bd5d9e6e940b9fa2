/** The button "Intelligence Logs" in the top bar: its dot tells how things stand on every page. */
import { closeCovers, hideCover, isCovered, showCover } from '../../base/cover';
import { byId } from '../../base/dom';
import { several } from '../../base/format';
import { isUrgent, openAlerts } from '../alerts/judge';
import { isWatching } from './control_bar';
import { openIntroOnce } from './introduction';

const PAGE = 'anl-page-ilogs';

type Standing = 'crit' | 'warn' | 'on' | 'off';

const TONES: Record<Standing, string> = { crit: 'red', warn: 'amber', on: 'green', off: 'grey' };

/** How things stand, and in words. */
function standingOf(live: LiveMonitor): [Standing, string] {
  const open = openAlerts(live);
  const count = several(open.length, 'open alert');
  if (open.some(isUrgent)) return ['crit', `${count}, at least one critical.`];
  if (open.length) return ['warn', `${count}.`];
  if (isWatching(live)) return ['on', 'Watching your terminals; no open alerts.'];
  return ['off', live.on ? 'No terminal is ticked.' : 'The Live Monitor is not running.'];
}

export const isOnPage = (): boolean => Boolean(byId(PAGE)?.classList.contains('active'));

export function ilgTopSync(): void {
  const button = byId('ilgTopbarBtn')!;
  const dot = byId('ilgTopDot')!;
  const [standing, words] = standingOf(window.LIVE);
  dot.hidden = !window.qvWatch;
  dot.className = `dot tone-${TONES[standing]}`;
  button.title = `See what your engines are doing right now, and why. ${words}`;
  button.classList.toggle('help-active', isOnPage() && !isCovered());
  byId('ilg-live')!.dataset.state = standing;
}

export function ilgTopOpen(): void {
  closeCovers();
  if (window.__activeWs !== 'analyser') window.hmNav('analyser');
  window.showPage(PAGE);
  // The bar for log files, above the Live Monitor, would stay half behind the header.
  byId(PAGE)?.scrollIntoView({ block: 'start' });
  openIntroOnce();
  ilgTopSync();
}

/** What covers the page or uncovers it changes which button is lit. */
export function followCovers(): void {
  for (const change of [window.showPage, showCover, hideCover]) change.after('live monitor', ilgTopSync);
}
