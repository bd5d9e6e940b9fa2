/** What follows the chosen engine: where it may run, and whether its bars are walked along their ticks. */
import { byId } from '../../base/dom';
import { isOn } from '../../it_config/controls';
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
}

/** The engine page chose this style: the Lab tests the same engine. */
export function chooseStyle(style: string | undefined): void {
  if (!style) return;
  engineField().value = style === 'v6p' ? 'v6' : style;
  followEngine();
}

export const importsInputs = (): boolean => isOn(byId('pyeImportIT'));

/** While inputs are imported, risk and confluence come with them. */
export function followImport(): void {
  for (const id of ['pyeRisk', 'pyeConf']) {
    const field = byId<HTMLInputElement>(id)!;
    field.disabled = importsInputs();
    field.title = importsInputs() ? 'Taken from the Intelligent-Trading page while Import is ON' : '';
  }
}
