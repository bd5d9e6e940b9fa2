import type { Markup } from '../app_shell/pages';
import { card } from '../base/components';
import { html } from '../base/html';

/** `ilg-upd` belongs to the engine updates, which draw it themselves. */
const monitor = () =>
  card({
    id: 'ilg-live',
    title: 'Live Monitor',
    body: html`<div id="ilg-live-ctl"><div id="ilg-upd"></div></div>
      <p class="empty">Alerts, timeline and positions are not built yet.</p>`,
  });

/** Log files are taken in at the top of the page; what they hold is shown at its end. */
const page = () => html`<div id="ilg-files"></div>${monitor()}<div id="ilg-results"></div>`;

export const liveMonitoringMarkup: Markup = { pages: { 'anl-page-ilogs': page } };
