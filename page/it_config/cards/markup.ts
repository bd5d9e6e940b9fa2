/**
 * From the tables to the cards. Help badges find their places by the class names: `v6r` and `v6l` for a row and its
 * words, `v6panh` and `v6panl` for the head of a panel, `v6cardh` and `v6cardn` for the head of a book.
 */
import { badge, card as cardBlock, help, input, notice, select, switchButton } from '../../base/components';
import { attributes, type Html, html } from '../../base/html';
import { type Style, styleRow } from '../engine_styles';
import type { Card, Panel, Row, Section } from './model';
import { RETIRED } from './retired';
import { tipOf } from './tips';

const CHANGED = 'Custom — certified results - any change will impact the final output';

function control(style: Style, { name, kind, start, label, unit, min, max, options, placeholder }: Row): Html {
  const marks = { 'data-eng-input': name, [`data-eng-${style}`]: true as const };
  if (kind === 'switch') return switchButton({ on: start === 'true', label, ...marks });
  const named = { ...marks, 'aria-label': unit ? `${label} (${unit})` : label };
  if (kind === 'list') return select({ list: options!, value: start, ...named });
  if (kind === 'text') return input({ value: start, placeholder, ...named });
  const step = start.includes('.') ? 'any' : '1';
  return input({ type: 'number', value: start, min, max, step, ...named });
}

function printRow(style: Style, row: Panel['rows'][number]): Html {
  if ('subhead' in row) return html`<h5 class="eng-subhead">${row.subhead}</h5>`;
  const tip = tipOf(row.name);
  const words = html`<span class="v6l" title="${row.name}">${row.label}${tip && help(tip)}</span>`;
  return html`<div class="v6r">${row.cond ? html`<span>${words}<span class="eng-cond" title="${row.cond}">cond</span></span>` : words}${control(style, row)}${row.unit && html`<span class="unit">${row.unit}</span>`}</div>`;
}

function printPanel(style: Style, { title, tip, about, master, foot, rows }: Panel): Html {
  const lead = master && (rows[0] as Row);
  const toggle = lead && control(style, lead);
  const inputName = attributes({ title: lead?.name });
  const head = about
    ? html`<div class="v6cardh"><h4><span class="v6cardn"${inputName}>${title}</span></h4>${toggle}<p class="eng-about">${about}</p></div>`
    : html`<div class="v6panh"><h4><span class="v6panl"${inputName}>${title}${tip && help(tip)}</span></h4>${toggle}</div>`;
  return html`<div class="eng-panel">${head}${rows.slice(lead ? 1 : 0).map((row) => printRow(style, row))}${foot && html`<p class="eng-panel-foot">${foot}</p>`}</div>`;
}

const printSection = (style: Style, { title, tip, note, warning, panels }: Section): Html =>
  cardBlock({
    title: html`<span class="v6seclab">${title}${help(tip)}</span>`,
    body: html`<div class="eng-section-note">${note}</div>
      ${warning && notice(warning, 'amber')}
      ${panels.length > 0 && html`<div class="eng-panels${panels.length % 4 === 0 && ' by-four'}">${panels.map((panel) => printPanel(style, panel))}</div>`}`,
  });

/** A card starts hidden; choosing its engine shows it. */
export function printCard({ style, id, title, tip, chips, certified, warning, sections }: Card): Html {
  const { portfolio } = styleRow(style);
  return html`<div id="${id}" data-it-card2="${style}" hidden>
    ${cardBlock({
      title: html`${title}${help(tip)}`,
      actions: portfolio && badge(CHANGED, 'amber', { id: `${style}Badge`, hidden: true }),
      body: html`<p class="eng-chips">${chips.map((chip) => badge(chip))}</p>
        <div class="eng-certified"><h3>Certified — 2026</h3>${certified}</div>
        ${warning && notice(warning, 'amber')}`,
    })}
    ${sections.map((section) => printSection(style, section))}
    <p class="eng-foot">${
      portfolio
        ? 'Certified defaults loaded. Any change flags the card as Custom.'
        : html`Rows marked <span class="eng-cond">cond</span> only take effect while another switch is set — hover one to see which.`
    }</p>
  </div>`;
}

export const printRetired = (): Html =>
  html`<div data-it-adv hidden>${RETIRED.map((name) => html`<input type="hidden" data-eng-input="${name}">`)}</div>`;
