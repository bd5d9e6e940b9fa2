/** Markup that several report pages share. No `window`, no `document`: the pages' templates import it. */
import { badge, card, type Tone } from './components';
import { type Html, html, type Value } from './html';

/** What a page shows in place of a report's figures. */
export const NO_REPORT = 'Load a report to see this.';

/** A place for a chart: `drawChart(id, …)` fills it. `about` says to a screen reader what it shows. */
export const chartBox = (id: string, about: string, height = 220): Html =>
  html`<div class="chart-box" style="--height:${height}px"><canvas id="${id}" role="img" aria-label="${about}" hidden></canvas><p class="chart-note">${NO_REPORT}</p></div>`;

const PRIORITIES: Record<string, { tone: Tone; icon: string }> = {
  critical: { tone: 'red', icon: '🔴' },
  high: { tone: 'amber', icon: '🟠' },
  medium: { tone: 'blue', icon: '🔵' },
  positive: { tone: 'green', icon: '🟢' },
};

/** A recommendation: priority, an icon in place of the priority's, title, text and, if there is something to do, the action. */
export interface Rec {
  p: string;
  ic?: Value;
  t: Value;
  d: Value;
  a?: Value;
}

export function renderRec({ p, ic, t, d, a }: Rec): Html {
  const { tone, icon } = PRIORITIES[p] ?? PRIORITIES.medium!;
  return html`<div class="rec tone-${tone}">
    <p class="rec-title"><span aria-hidden="true">${ic ?? icon}</span> ${t}</p><p class="rec-text">${d}</p>${a && html`<p class="rec-action">${a}</p>`}
  </div>`;
}

/** Those whose condition failed are `false`. */
export const recs = (...list: (Rec | false)[]): Html => html`${list.map((rec) => rec && renderRec(rec))}`;

/** A horizontal bar: a label before, its text beside the filled part, a remark behind. */
export const bar = (label: Value, percent: number, colour: Tone, text: Value, extra: Value = ''): Html =>
  html`<div class="bar-row"><span class="bar-label">${label}</span><span class="bar-track"><span class="bar-fill tone-${colour}" style="--share:${Math.min(100, Math.max(0, percent)) / 100}"></span>${text}</span><span class="bar-extra">${extra}</span></div>`;

/** A bar that says its own percentage. */
export function barRow(label: Value, percent: number, colour: Tone, extra: Value = ''): Html {
  const whole = Math.round(percent);
  return bar(label, whole, colour, `${whole}%`, extra);
}

/** Names and what belongs to them, one pair a line. */
export const facts = (list: readonly (readonly [name: Value, value: Value])[]): Html =>
  html`<dl class="facts">${list.map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`)}</dl>`;

export const signTone = (value: number): Tone => (value >= 0 ? 'green' : 'red');

/** Green from the first limit on, amber from the second, else red. */
export const verdict = (value: number, green: number, amber: number): Tone =>
  value >= green ? 'green' : value >= amber ? 'amber' : 'red';

export const scoreRow = (name: Value, role: Value, score: number, note: Value): Html =>
  html`<div class="score-row tone-${verdict(score, 70, 50)}">
    <p class="score-head"><strong>${name}</strong> <small>${role}</small><span class="score-value">${score}/100</span></p>
    <span class="score-track"><span class="bar-fill" style="width:${Math.min(100, Math.max(0, score))}%"></span></span><small>${note}</small>
  </div>`;

/** A card whose body a page fills once there is a report. */
export const emptyCard = (title: Value, id: string, mark?: string): Html =>
  card({ title, actions: mark && badge(mark), body: html`<div id="${id}" class="from-report"></div>` });

export const chartCard = (
  title: Value,
  id: string,
  about: string,
  more: { mark?: string; height?: number } = {},
): Html => card({ title, actions: more.mark && badge(more.mark), body: chartBox(id, about, more.height) });

export const cardGrid = (...cards: Value[]): Html => html`<div class="card-grid">${cards}</div>`;
