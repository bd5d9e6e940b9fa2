import { call } from '../../base/call';
import { badge, button, input, options, select, tick } from '../../base/components';
import { several } from '../../base/format';
import { type Html, html } from '../../base/html';
import { listedPositions } from '../positions/other_terminals';
import { offsetLabel } from '../times';
import { FILTER_TYPES } from './timeline';

const NONE_FOUND = 'No MetaTrader 5 terminal found on this computer. Add one under Install into MT5.';

function printTerminal(live: LiveMonitor, { id, label, on }: LiveMonitor['terms'][number]): Html {
  const offset = offsetLabel(live, id);
  const note = `times are shown at the broker server clock, which runs ${offset} from this terminal`;
  return html`<span class="live-group">${tick(label, { checked: on, action: call('LIVE.toggleTerm', id) })}
    ${offset && badge(`server time (${offset})`, 'grey', { title: note })}</span>`;
}

/** Watching can run with no terminal ticked: then nobody looks after the engines. */
export const isWatching = ({ on, terms }: LiveMonitor): boolean => on && terms.some((terminal) => terminal.on);

/** Whether logs are watched, and which. */
export function printStatus(live: LiveMonitor): Html {
  const { on, terms, filter } = live;
  const isLit = isWatching(live);
  const unwatched = on ? 'No terminal ticked' : 'Stopped';
  const only = filter.term === 'seat247' ? 'the 24/7 seat' : filter.term;
  return html`<b class="live-status${isLit && ' on'}">${isLit ? 'Watching' : unwatched}</b>
    ${terms.length ? terms.map((terminal) => printTerminal(live, terminal)) : html`<span>${NONE_FOUND}</span>`}
    <span class="live-group">${button('Start', { small: true, action: call('LIVE.start') })}
    ${button('Stop', { small: true, disabled: !on, action: call('LIVE.stop') })}</span>
    ${only && html`<span>${badge(`Only ${only}`)} <button type="button" class="link"${call('LIVE.showAll')}>show all</button></span>`}`;
}

export const printSwitches = ({ settings }: LiveMonitor): Html =>
  html`${tick('Watch when the App opens', { checked: settings.auto !== false, action: call('LIVE.setSwitch', 'auto') })}
    ${tick('Start with the computer', { checked: settings.login === true, action: call('LIVE.setSwitch', 'login') })}
    ${tick('Email me critical alerts', { checked: settings.email !== false, action: call('LIVE.setSwitch', 'email') })}`;

export const printTerminalChoice = ({ terms }: Pick<LiveMonitor, 'terms'>): Html =>
  options(terms.map(({ id, label }) => [id, label] as const));

export const printCount = (live: LiveMonitor): Html =>
  html`${several(live.events.length, 'event')}, ${several(listedPositions(live).length, 'position')}`;

const TYPES = [['', 'all events'], ...FILTER_TYPES.map((type) => [type, type] as const)] as const;

/** Drawn once, so that the trader can go on typing. Only the count and the list of terminals are filled anew. */
export const finder = (): Html => html`<span class="live-count" id="ilg-live-count"></span>
  <label>Filter: ${select({ id: 'ilg-live-type', list: TYPES, 'aria-label': 'Filter by type' })}</label>
  ${input({ id: 'ilg-live-eng', placeholder: 'engine or book', 'aria-label': 'Filter by engine or book' })}
  <label>History: ${select({ id: 'ilg-live-term', list: [], 'aria-label': 'Terminal of the history' })}</label>
  ${input({ id: 'ilg-live-day', placeholder: 'YYYYMMDD', inputmode: 'numeric', 'aria-label': 'Day of the history' })}
  ${button('Load that day', { small: true, action: call('LIVE.loadChosenDay') })}`;
