/** What follows the chosen engine: where it may run, and whether its bars are walked along their ticks. */
import { workOn } from '../../app_shell/crumbs';
import { notice } from '../../base/components';
import { byId, fill } from '../../base/dom';
import { html } from '../../base/html';
import { findControl, isSwitchedOn } from '../../it_config/controls';
import { chosen, textOf } from '../../strategy/read_controls';
import { usesTickEngine } from '../price_data/file_names';

export const engineField = () => byId<HTMLSelectElement>('pyeEngine')!;

/** Why an engine does not run there; behind "Engine " and its id. */
export const REFUSALS = {
  backtest: ' is tested on the tick engine — use Run on tick engine (VPS).',
  tick: ' is tested in the app — use Run Backtest.',
  optimise: ' is tested on the tick engine — optimisation runs on the bar model and is not offered for it.',
};

const BUTTONS = [
  { id: 'pyeBtnBacktest', onTicks: false, refusal: REFUSALS.backtest },
  { id: 'pyeBtnTick', onTicks: true, refusal: REFUSALS.tick },
  { id: 'pyeBtnOptimise', onTicks: false, refusal: REFUSALS.optimise },
];

const EXAMPLES: Record<string, string> = {
  v3: '{"conf_threshold": 60}',
  v4: '{"asv_thresh": 60, "tf_rr": {"M15": 3.0}}',
  v5: '{"BuySL_Width": [30, 37.5, 45]}',
  custom: '{"buySL": [800, 1200, 1600]}',
};

/** What the JSON box can hold: a list is an axis for Optimise. */
export const exampleParams = (engine: string): string => EXAMPLES[engine] ?? '';

let seen: string | undefined;

export function followEngine(): void {
  const engine = engineField().value;
  // The user's own tick holds until the engine changes.
  if (engine !== seen) byId<HTMLInputElement>('pyeIntrabar')!.checked = engine === 'v5';
  seen = engine;
  for (const { id, onTicks, refusal } of BUTTONS) {
    const button = byId<HTMLButtonElement>(id)!;
    const runs = usesTickEngine(engine) === onTicks;
    button.disabled = !runs;
    button.title = runs ? '' : `Engine ${engine}${refusal}`;
    // The run that the engine allows is the one to press.
    if (id !== 'pyeBtnOptimise') button.classList.toggle('primary', runs);
  }
  const inputs = engine === 'custom' ? 'Custom Build' : 'Davoduzired Aderire';
  byId('pyeToInputs')!.textContent = `← Edit inputs (${inputs})`;
  byId<HTMLTextAreaElement>('pyeParams')!.placeholder = exampleParams(engine);
  followImport();
}

export function chooseEngine(engine: string): void {
  engineField().value = engine;
  followEngine();
}

/** The engine that its own page shows. */
export function chooseStyle(): void {
  const style = window.__itTradingStyle;
  if (style) chooseEngine(style === 'v6p' ? 'v6' : style);
}

/** What is tested is what "Generate EA" builds, and what the way back to the inputs leads to. */
export function workOnEngine(): void {
  const engine = engineField().value;
  workOn(engine === 'custom' ? 'custom' : 'it');
  if (engine !== 'custom') window.itSetStyle(engine === 'v6' ? 'v6p' : engine);
}

export const importsInputs = (): boolean => isSwitchedOn(byId('pyeImportIT'));

/** The engines that have a setting which the card asks for. */
export const KNOWN_BY = { pyeRisk: ['v3', 'v4'], pyeConf: ['v3'] };

/** The same settings on the engines' own pages, as they are written there. */
const ON_PAGES: Record<string, Record<string, () => string | undefined>> = {
  pyeRisk: {
    v3: () => findControl('v3', 'Inp_V3_RK_RiskPct')?.value,
    v4: () => findControl('v4', 'Inp_V3_RK_RiskPct')?.value,
    v5: () => findControl('v5', 'RiskPercent')?.value,
    custom: () => (chosen('sizingMode') === 'fixed' ? '' : textOf('riskPerTradePct')),
  },
  pyeConf: { v3: () => findControl('v3', 'Inp_V3_EN_ConfThreshold')?.value },
};

const IMPORT_IS_ON = 'page while Import is ON';

/** What the user has typed, by field: while inputs are imported, the field shows theirs. */
const typed = new Map<string, string>();

/** A grey field shows what the run works with, or nothing where only the engine knows. */
export function followImport(): void {
  const engine = engineField().value;
  for (const [id, engines] of Object.entries(KNOWN_BY)) {
    const field = byId<HTMLInputElement>(id)!;
    if (!field.disabled) typed.set(id, field.value);
    const onPage = importsInputs() ? ON_PAGES[id]![engine] : undefined;
    const isFree = !importsInputs() && engines.includes(engine);
    field.disabled = !isFree;
    field.value = (isFree ? typed.get(id) : onPage?.()) ?? '';
    if (isFree) field.title = '';
    else if (onPage)
      field.title = `Taken from the ${engine === 'custom' ? 'Custom Build' : 'Intelligent-Trading'} ${IMPORT_IS_ON}`;
    else field.title = `The engine ${engine} does not know this setting`;
  }
  fill('pyeImportNote', html`${importsInputs() && PORTFOLIOS.includes(engine) && notice(notTaken(engine), 'amber')}`);
}

/** Their runs take no inputs from their cards. */
const PORTFOLIOS = ['v6', 'v7'];

const notTaken = (engine: string): string =>
  `The Lab tests ${engine} with the values that it ships with, not with those of its card.`;
