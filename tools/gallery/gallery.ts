import {
  badge,
  button,
  card,
  checkRow,
  dialog,
  dropZone,
  empty,
  field,
  fields,
  figure,
  figures,
  help,
  input,
  notice,
  pills,
  progress,
  section,
  select,
  switchButton,
  type Tone,
  table,
  textarea,
  tick,
} from '../../page/app_shell/components';
import { type Html, html } from '../../page/app_shell/html';

const TONES: Tone[] = ['green', 'red', 'amber', 'blue', 'pink', 'violet', 'grey'];

const buttons = () =>
  card({
    title: 'Buttons',
    body: html`<p class="row">${button('Generate EA', { kind: 'primary' })}${button('Export')}${button('Remove', { kind: 'danger' })}${button('Cancel', { kind: 'quiet' })}</p>
      <p class="row">${button('Add row', { small: true })}${button('Building …', { disabled: true })}${button('✕', { kind: 'quiet', class: 'icon', title: 'Close' })}</p>`,
  });

const controls = () =>
  card({
    title: 'Fields',
    note: 'The label says what it is, the unit stands beside the figure, the hint explains.',
    body: fields(
      field({ label: 'Symbol', control: input({ value: 'XAUUSD' }), hint: 'As your broker writes it.' }),
      field({
        label: 'Weekly loss',
        control: input({ type: 'number', value: '1000' }),
        remark: 'Not in the generated EA.',
      }),
      field({
        label: 'Risk per trade',
        control: input({ type: 'number', value: '0.75' }),
        unit: '%',
        tip: 'Share of the balance.',
      }),
      field({ label: 'Timeframe', control: select({ list: ['M5', 'H1', 'H4'], value: 'H1' }) }),
      field({ label: 'Session start', control: input({ type: 'time', value: '08:00' }) }),
      field({ label: 'Not available', control: input({ value: '', disabled: true, placeholder: 'Off' }) }),
      field({
        label: 'Customer id',
        control: html`${input({ value: 'a|b', 'aria-invalid': 'true' })}<p class="field-error">An id holds no "|".</p>`,
      }),
      field({ label: 'Code', control: textarea({ code: true, rows: 3, value: 'if(spread > 30)\n   return false;' }) }),
    ),
  });

const choices = () =>
  card({
    title: 'Choices',
    body: html`<p class="row">${switchButton({ label: 'Off' })}${switchButton({ label: 'On', on: true })}${help('What this setting does, and what moving it costs.')}
        ${pills('Direction', [{ label: 'Both', on: true }, { label: 'BUY only' }, { label: 'SELL only' }])}</p>
      <div class="tabs" role="tablist"><button type="button" class="tab on">Theme</button><button type="button" class="tab">Diagnostics</button><button type="button" class="tab">About</button></div>
      ${checkRow({ title: 'Close all on Friday', hint: 'Own positions, at the time below.', checked: true })}
      ${checkRow({ title: 'Trade the news' })}
      <div class="ticks">${['M1', 'M5', 'M15'].map((name, n) => tick(name, { checked: n === 1 }))}</div>`,
  });

const messages = () =>
  card({
    title: 'Messages',
    body: html`<p class="row">${TONES.map((tone) => badge(tone, tone))}</p>
      ${notice(html`<strong>Not in the Expert Advisor.</strong> The weekly loss limit has no rule yet.`, 'amber')}
      ${notice('Two rows of the report could not be read.', 'red')}
      ${section('Loading', html`${progress({ label: 'Reading', value: 40 })}<br>${progress({ label: 'Working' })}`)}`,
  });

const data = () =>
  card({
    title: 'Figures',
    actions: button('Export CSV', { small: true }),
    body: html`${figures(
      figure({ label: 'Net profit', value: '+11,042.03', note: 'USD', tone: 'green' }),
      figure({ label: 'Max drawdown', value: '−12.4 %', tone: 'red' }),
      figure({ label: 'Trades', value: '650' }),
    )}
    ${section(
      'Trades',
      table({
        head: ['Time', 'Side', { text: 'Lots', number: true }, { text: 'Result', number: true }],
        rows: [
          [
            '2026-01-15 08:35',
            badge('BUY', 'blue'),
            { text: '0.10', number: true },
            { text: '+125.40', number: true, tone: 'green' },
          ],
          [
            '2026-01-15 11:20',
            badge('SELL', 'pink'),
            { text: '0.25', number: true },
            { text: '−48.10', number: true, tone: 'red' },
          ],
        ],
      }),
    )}`,
  });

const outside =
  () => html`${card({ title: 'Files', body: dropZone({ title: 'Drop a report here', hint: 'XLSX, HTML or CSV' }) })}
  ${card({ title: 'Nothing yet', body: empty('Load a report and its trades stand here.', button('Load report', { kind: 'primary' })) })}
  <div class="stage">${dialog({
    id: 'sample-dialog',
    title: 'Your Expert Advisor',
    body: 'The source stands here.',
    footer: html`${button('Close')}${button('Copy to clipboard', { kind: 'primary' })}`,
  })}</div>
  <div class="stage small"><div class="toast show gr">Configuration exported</div></div>
  <div class="stage small"><div class="toast show rd">This file is not a configuration</div></div>`;

const side = (theme: string): Html => html`<div class="side" data-theme="${theme}">
  <h1>${theme}</h1>${[buttons, controls, choices, messages, data, outside].map((draw) => draw())}</div>`;

/** Every component in each state, light and dark side by side. Made of the page's own styles. */
export const printGallery = (): string =>
  html`<!doctype html>
<html lang="en" data-theme="light">
<head><meta charset="utf-8"><title>Gallery</title><link rel="stylesheet" href="app/page.css">
<style>
  html, body { display: block; height: auto; overflow: auto; }
  main { display: grid; grid-template-columns: 1fr 1fr; }
  .side { padding: 24px; background: var(--ground); color: var(--text); }
  .side h1 { margin-bottom: 12px; font-size: 14px; text-transform: capitalize; }
  .row { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; margin-bottom: 12px; }
  .stage { position: relative; height: 260px; margin-top: 12px; overflow: hidden; transform: translateZ(0); }
  .stage.small { height: 76px; }
  .stage .dialog { display: grid; }
</style></head>
<body><main>${side('light')}${side('dark')}</main></body>
</html>`.text;
