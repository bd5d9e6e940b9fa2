import { mainCrumbRow } from '../../page/app_shell/crumbs';
import { drawerMarkup } from '../../page/app_shell/drawer';
import { sidebar } from '../../page/app_shell/sidebar';
import { topbar } from '../../page/app_shell/topbar';
import { type Html, html } from '../../page/base/html';

/** What stands around the pages; `layers` are dialogs and overlays. */
export const printFrame = ({ pages, layers }: { pages: Html[]; layers: Html[] }): Html => html`
${topbar()}
<div class="body">
${sidebar()}
<main class="sections" id="sections" tabindex="-1">
${mainCrumbRow()}
${pages}
</main>
</div>
${drawerMarkup()}
${layers}
<div class="toasts" data-above>
<div class="toast" id="toast" role="status"></div>
<div class="toast yl" id="reading" role="status"></div>
</div>
<div class="it-tipbox" id="itTipBox" role="tooltip" aria-live="polite" data-above></div>`;
