import type { Tone } from './components';
import { type Html, html, type Value } from './html';
import { verdict } from './tones';

/** A horizontal bar with its text beside the filled part. */
export const barTrack = (percent: number, colour: Tone, text: Value): Html =>
  html`<span class="bar-track"><span class="bar-fill tone-${colour}" style="--share:${Math.min(100, Math.max(0, percent)) / 100}"></span>${text}</span>`;

/** A label before the bar, a remark behind. */
export const bar = (label: Value, percent: number, colour: Tone, text: Value, extra: Value = ''): Html =>
  html`<div class="bar-row"><span class="bar-label">${label}</span>${barTrack(percent, colour, text)}<span class="bar-extra">${extra}</span></div>`;

/** A bar that says its own percentage. */
export function barRow(label: Value, percent: number, colour: Tone, extra: Value = ''): Html {
  const whole = Math.round(percent);
  return bar(label, whole, colour, `${whole}%`, extra);
}

export const scoreRow = (name: Value, role: Value, score: number, note: Value): Html =>
  html`<div class="score-row tone-${verdict(score, 70, 50)}">
    <p class="score-head"><strong>${name}</strong> <small>${role}</small><span class="score-value">${score}/100</span></p>
    <span class="score-track"><span class="bar-fill" style="width:${Math.min(100, Math.max(0, score))}%"></span></span><small>${note}</small>
  </div>`;
