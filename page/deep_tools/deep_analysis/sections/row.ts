import { barTrack } from '../../../base/bars';
import type { Tone } from '../../../base/components';
import { type Html, html, type Value } from '../../../base/html';
import { signTone } from '../../../base/tones';

/** A finding: its colour says good, bad or mixed. */
export const says = (text: Value, tone: Tone = 'grey'): Html => html`<p class="says tone-${tone}">${text}</p>`;

/** The findings at the left, at the right the figures that prove them. */
export const row = (title: Value, findings: Value, evidence: Value): Html =>
  html`<header><h2 class="card-title">${title}</h2>${findings}</header><div class="evidence">${evidence}</div>`;

/** A net result as a bar; `largest` is that of the longest. */
export const netBar = (net: number, largest: number, text: Value = ''): Html =>
  barTrack((100 * Math.abs(net)) / largest, signTone(net), text);
