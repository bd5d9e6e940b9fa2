/** What the three robustness pages share. */
import type { Tone } from '../../app_shell/components';
import { type Html, html, type Value } from '../../app_shell/html';
import { fixed, fmt } from '../format';

/** "-$1,234", unlike the report pages. */
export function money(value: number): string {
  const size = fmt(Math.abs(value));
  return value < 0 && /[1-9]/.test(size) ? `-$${size}` : `$${size}`;
}

export const percent = (value: number): string => `${fixed(value, 1)}%`;
export const whole = (share: number): string => `${Math.round(share * 100)}%`;

/** Explains a test: what it does, what it does not do. */
export const about = (title: string, text: Value): Html => html`<p><strong>${title}</strong> ${text}</p>`;

export const runStatus = (id: string): Html => html`<p id="${id}" class="run-status" role="status"></p>`;

export interface Verdict {
  mark: string;
  title: string;
  tone: Tone;
}

export const verdictHead = ({ mark, title, tone }: Verdict): Html =>
  html`<p class="verdict tone-${tone}"><span aria-hidden="true">${mark}</span> ${title}</p>`;
