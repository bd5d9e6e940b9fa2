import { call } from '../../base/call';
import { button, card, section } from '../../base/components';
import { type Html, html } from '../../base/html';
import type { TickId } from '../../strategy/all_controls';
import { control, featureWithPanel, field, fieldGrid, ticks } from '../form';

const session = (id: TickId, name: string, hours: string, action: 'tokyoAction' | 'londonAction' | 'newYorkAction') =>
  html`<div class="session">
    ${field(id, { label: html`${name} <span class="aside">${hours}</span>` })}
    ${control(action)}
  </div>`;

const news = () => html`
  ${fieldGrid('newsMinutesBefore', 'newsMinutesAfter')}
  <h4 class="group-title">Events to Avoid</h4>
  ${ticks('avoidNFP', 'avoidGDP', 'avoidFOMC', 'avoidCPI', 'avoidInterest', 'avoidRetail')}
  ${featureWithPanel(
    'useAINewsCalendar',
    'aiNewsSettings',
    html`<p class="hint">AI will fetch the latest economic calendar and embed real event dates into your EA. If disabled, or without fetched events, the EA trades through all news.</p>
      ${fieldGrid('newsEventCount', 'newsCurrency')}`,
  )}
  ${button('🔄 Fetch News Calendar', { action: call('fetchNewsCalendar') })}
  <div class="notice" id="newsCalendarStatus" role="status" hidden><span id="newsCalendarMessage"></span></div>
  <div id="newsCalendarResults" hidden>
    <h4 class="group-title">Fetched Events</h4>
    <ol class="news-events" id="newsEventsList"></ol>
  </div>`;

export const timePage = (): Html =>
  card({
    title: '⏰ Time Filters',
    body: html`
      ${section(
        'Trading Sessions',
        html`<p class="hint">Enable a session to keep the EA out of its hours, which are counted in <strong>Broker Server Time (MT5)</strong>.</p>
          <p class="remark">Only "Do NOT Trade" holds the EA back: "Trade During" blocks no other hours.</p>
          ${session('tradeTokyoSession', 'Tokyo Session', '00:00–09:00', 'tokyoAction')}
          ${session('tradeLondonSession', 'London Session', '08:00–17:00', 'londonAction')}
          ${session('tradeNewYorkSession', 'New York Session', '13:00–22:00', 'newYorkAction')}`,
      )}
      ${section(
        'Custom Time Windows',
        html`<p class="hint">Each window either trades during its hours or blocks them, such as 11:30–13:00 for lunch. For 09:00–17:00 business hours, block 17:00–09:00. All times use <strong>Broker Server Time (MT5)</strong>.</p>
          <div class="row-list windows" id="customTimeWindows"></div>
          ${button('+ Add Custom Time Window', { action: call('addTimeWindow') })}`,
      )}
      ${section(
        'Trading Days',
        ticks(
          'tradeMonday',
          'tradeTuesday',
          'tradeWednesday',
          'tradeThursday',
          'tradeFriday',
          'tradeSaturday',
          'tradeSunday',
        ),
      )}
      ${section(
        'Timezone Reference',
        html`<p class="hint">Times in the generated EA are <strong>MT5 Broker Server Time</strong>. This setting is for reference only.</p>
          ${fieldGrid('userTimezone')}`,
      )}
      ${section('Friday Close', html`<div class="fields friday">${field('closeFridayPositions')}${field('fridayCloseTime')}</div>`)}
      ${section('News Filter', featureWithPanel('avoidNews', 'newsSettings', news()))}`,
  });
