/** The figures on the cards that follow every change of their inputs. */
import { all, byId } from '../base/dom';
import { TIMEFRAMES } from './cards/model';
import { type Control, cardOf, controlsIn, enginePage, findControl, isOn, isSwitch, setSwitch } from './controls';
import { STYLES, type Style, styleRow } from './engine_styles';

/** Unlike `Number`, an empty field is no number. */
function read(style: Style, name: string): number | undefined {
  const text = findControl(style, name)?.value.trim();
  const value = text ? Number(text) : Number.NaN;
  return Number.isFinite(value) ? value : undefined;
}

function write(id: string, text: string): void {
  const place = byId(id);
  if (place) place.textContent = text;
}

/** What one book can lose: its risk per trade times the trades it may hold. */
function stake(style: 'v3' | 'v4') {
  const risk = read(style, 'Inp_V3_RK_RiskPct') ?? 0;
  return { risk, trades: Math.max(1, read(style, 'Inp_V3_EN_MaxPerTF') ?? 1) };
}

function aggregate(style: 'v3' | 'v4', books: number): string {
  const { risk, trades } = stake(style);
  const factor = trades > 1 ? ` × ${trades}` : '';
  const total = (risk * trades * books).toFixed(2);
  return `${total}% (${books} book${books === 1 ? '' : 's'} × ${risk.toFixed(2)}%${factor})`;
}

function drawV3(): void {
  if (!cardOf('v3')) return;
  const books = TIMEFRAMES.filter((tf) => isOn(findControl('v3', `Inp_V3_TF_Enable_${tf}`)));
  write('v3AggRisk', aggregate('v3', books.length));
}

function drawV4(): void {
  const card = cardOf('v4');
  if (!card) return;
  const { risk, trades } = stake('v4');
  const books = TIMEFRAMES.filter((tf) => {
    const toggle = findControl('v4', `Inp_MTF_En_${tf}`);
    const on = isOn(toggle);
    toggle?.closest('.eng-panel')?.classList.toggle('off', !on);
    const cell = card.querySelector(`[data-v4-bookrisk="${tf}"]`);
    if (cell) cell.textContent = on ? `${(risk * trades).toFixed(2)}%` : 'off';
    return on;
  });
  write('v4AggRisk', aggregate('v4', books.length));
}

function drawV5(): void {
  if (!cardOf('v5')) return;
  const percent = read('v5', 'RiskPercent');
  const lot = read('v5', 'FixedLotSize');
  const equity = read('v5', 'RiskRefEquity');
  if (percent !== undefined && percent > 0)
    write('v5Sizing', `risk-solved: ${percent.toFixed(2)}% of equity, from the BUY stop width`);
  else if (lot !== undefined && equity !== undefined && equity > 0)
    write('v5Sizing', `fixed lot: ${lot.toFixed(2)} at ${equity.toLocaleString()}, scaling with equity`);
  else write('v5Sizing', '—');
}

const state = (control: Control): string => (isSwitch(control) ? (isOn(control) ? 'on' : 'off') : control.value);

const markChanged = (style: Style) => (): void => {
  const badge = byId(`${style}Badge`);
  if (!badge) return;
  badge.hidden = !controlsIn(cardOf(style)).some(
    (control) => control.dataset.def !== undefined && state(control).trim() !== control.dataset.def.trim(),
  );
};

const DRAW: Record<Style, () => void> = {
  v3: drawV3,
  v4: drawV4,
  v5: drawV5,
  v6p: markChanged('v6p'),
  v7: markChanged('v7'),
};

export const drawFigures = (style: Style): void => DRAW[style]();

let held = false;

/** Many changes at once: the figures are drawn when all of them have been made. */
export function drawFiguresAfter(change: () => void): void {
  held = true;
  try {
    change();
  } finally {
    held = false;
    for (const { style } of STYLES) drawFigures(style);
  }
}

/** Once, before anything can change a value: what stands on the cards now counts as unchanged. */
export function wireCards(): void {
  for (const card of all('[data-it-card2]', enginePage() ?? document)) {
    const style = card.dataset.itCard2 as Style;
    const recalculate = () => {
      if (!held) drawFigures(style);
    };
    if (styleRow(style).portfolio) for (const control of controlsIn(card)) control.dataset.def = state(control);
    card.addEventListener('input', recalculate);
    card.addEventListener('change', recalculate);
    card.addEventListener('click', (event) => {
      const toggle = (event.target as Element).closest<HTMLButtonElement>('.sw[data-eng-input]');
      if (!toggle) return;
      setSwitch(toggle, !isOn(toggle));
      recalculate();
    });
    recalculate();
  }
}
