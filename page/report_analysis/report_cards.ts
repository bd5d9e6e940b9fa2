import { chartBox } from '../base/charts/chart_box';
import { badge, card } from '../base/components';
import { type Html, html, type Value } from '../base/html';

/** What a page shows in place of a report's figures. */
export const NO_REPORT = 'Load a report to see this.';

/** A card whose body a page fills once there is a report. */
export const emptyCard = (title: Value, id: string, mark?: string): Html =>
  card({ title, actions: mark && badge(mark), body: html`<div id="${id}" class="from-report"></div>` });

export const chartCard = (
  title: Value,
  id: string,
  about: string,
  more: { mark?: string; height?: number } = {},
): Html =>
  card({
    title,
    actions: more.mark && badge(more.mark),
    body: chartBox(id, about, { note: NO_REPORT, height: more.height }),
  });
