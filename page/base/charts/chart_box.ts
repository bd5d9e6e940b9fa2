import { type Html, html } from '../html';

/**
 * A place for a chart: `drawChart(id, …)` fills it. `about` says to a screen reader what it shows, `note` to everybody
 * what would bring a chart here.
 */
export const chartBox = (id: string, about: string, { note, height = 220 }: { note: string; height?: number }): Html =>
  html`<div class="chart-box" style="--height:${height}px"><canvas id="${id}" role="img" aria-label="${about}" hidden></canvas><p class="chart-note">${note}</p></div>`;
