/** From the card's fields to what the engine is asked. */
import { byId } from '../base/dom';
import { isOn } from '../it_config/controls';
import { engineField } from './card/engine_choice';
import { FieldFault } from './fault';
import type { DayWindow } from './price_data/day_window';
import type { CostModel, Mode } from './run_types';

export type Params = Record<string, unknown>;

export interface CardValues {
  tf: string;
  engine: string;
  risk: number;
  confluence: number;
  balance: number;
  spread: number;
  intrabar: 'legs' | 'off';
  costs: CostModel;
}

const numberIn = (id: string): number => Number.parseFloat(byId<HTMLInputElement>(id)!.value);
const orZero = (value: number): number => (Number.isFinite(value) ? value : 0);

export function readCard(): CardValues {
  const spread = numberIn('pyeSpread');
  return {
    tf: byId<HTMLSelectElement>('pyeTf')!.value,
    engine: engineField().value,
    risk: numberIn('pyeRisk') || 0.5,
    confluence: numberIn('pyeConf') || 58,
    balance: numberIn('pyeBalance') || 10_000,
    spread: spread >= 0 ? spread : 20,
    intrabar: byId<HTMLInputElement>('pyeIntrabar')!.checked ? 'legs' : 'off',
    costs: {
      commission_per_lot: orZero(numberIn('pyeComm')),
      swap_long_points: orZero(numberIn('pyeSwapL')),
      swap_short_points: orZero(numberIn('pyeSwapS')),
      use_bar_spread: isOn(byId('pyeBarSpread')),
      fill_next_open: isOn(byId('pyeNextOpen')),
      exec_cost_pts: orZero(numberIn('pyeExecCost')),
    },
  };
}

const isRecord = (value: unknown): value is Params =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What the user wrote into the JSON box. */
export function readOverrides(text: string): Params {
  if (!text.trim()) return {};
  const refuse = (why: string) => new FieldFault(`Engine params JSON invalid: ${why}`, ['pyeParams']);
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch (error) {
    throw refuse((error as Error).message);
  }
  if (!isRecord(value)) throw refuse('it must be a record such as {"asv_thresh": 60}');
  return value;
}

/** Records are merged one level deep; anything else is replaced. */
export function mergeParams(base: Params, over: Params): Params {
  const merged = { ...base };
  for (const [key, value] of Object.entries(over)) {
    const own = base[key];
    merged[key] = isRecord(own) && isRecord(value) ? { ...own, ...value } : value;
  }
  return merged;
}

/** The parameters of one run: the card's fields, over them the imported inputs, over both the user's JSON. */
export function backtestParams({ risk, confluence }: CardValues, imported: Params, overrides: Params): Params {
  const merged = mergeParams({ risk_pct: risk, conf_threshold: confluence, ...imported }, overrides);
  // Lists are for Optimise.
  return Object.fromEntries(
    Object.entries(merged).map(([key, value]) => [key, Array.isArray(value) ? value[0] : value]),
  );
}

/** They have no parameters of these names, so a sweep would only repeat itself. */
const WITHOUT_RISK_AND_CONFLUENCE = ['v5', 'custom'];

/** The values that Optimise tries out, by parameter. */
export function sweptParams(card: CardValues, imported: Params, overrides: Params) {
  const { engine } = card;
  const risk = Number(imported.risk_pct) || card.risk;
  const confluence = Number(imported.conf_threshold) || card.confluence;
  const around = {
    risk_pct: [Math.max(0.1, risk / 2), risk, risk * 2],
    conf_threshold: [Math.max(50, confluence - 8), confluence, Math.min(80, confluence + 8)],
  };
  const grid: Record<string, unknown[]> = WITHOUT_RISK_AND_CONFLUENCE.includes(engine) ? {} : around;
  for (const [key, value] of Object.entries(imported)) if (!(key in around)) grid[key] = [value];
  for (const [key, value] of Object.entries(overrides)) grid[key] = Array.isArray(value) ? value : [value];
  if (!Object.keys(grid).length)
    throw new FieldFault(
      `Nothing to optimise: give a parameter of ${engine} several values, such as {"asv_thresh": [55, 60, 65]}.`,
      ['pyeParams'],
    );
  return grid;
}

/** The engine's functions for each kind of run. */
export const RUNS: Record<Mode, string> = {
  snapshot: 'indicator_snapshot_async',
  backtest: 'run_backtest_async',
  optimise: 'run_optimisation_async',
};

/** What each kind of run takes besides the price data. */
export function buildRequest(mode: Mode, card: CardValues, days: DayWindow, params: Params): Params {
  const data = { csv_text: null, tf: card.tf, ...days };
  if (mode === 'snapshot') return data;
  return {
    ...data,
    engine: card.engine,
    [mode === 'backtest' ? 'params' : 'param_grid']: params,
    cfg_kw: { balance: card.balance, spread_points: card.spread, intrabar: card.intrabar, ...card.costs },
  };
}
