/** What another symbol changes in a custom build beside its name: the same stop can lie elsewhere there. */
import { HEDGE_STOP } from '../../strategy/hedges';
import type { Strategy } from '../../strategy/read_strategy';
import { haveSameUnit, unitClass } from '../../strategy/units';
import type { OpenBuild } from './open_build';
import { SYMBOL } from './tested';

/** "BUY Stop Loss 1600": what counts in the symbol's unit, as far as it is in use. */
function distancesOf({ dir, positionManagement, ...basics }: Strategy): string[] {
  const { gridTrading, hedging } = positionManagement;
  const distances: Record<string, string | number | false> = {
    'BUY Take Profit': dir !== 'SELL' && basics.useBuyTP && basics.buyTP,
    'BUY Stop Loss': dir !== 'SELL' && basics.useBuySL && basics.buySL,
    'SELL Take Profit': dir !== 'BUY' && basics.useSellTP && basics.sellTP,
    'SELL Stop Loss': dir !== 'BUY' && basics.useSellSL && basics.sellSL,
    'stop of hedges': hedging.enabled && HEDGE_STOP,
  };
  const used = Object.entries(distances).filter(([, distance]) => Number(distance) > 0);
  return [
    ...used.map(([name, distance]) => `${name} ${distance}`),
    ...(gridTrading.enabled ? ['those of the grid'] : []),
  ];
}

/** Nothing where the unit stays the same, or no distance is in use. `strategy` is the one to be built. */
export function unitNote({ rows }: OpenBuild, strategy: Strategy): string | undefined {
  const { symbol } = strategy;
  const built = rows.find(({ key }) => key === SYMBOL)?.value.trim();
  const distances = distancesOf(strategy);
  if (!built || haveSameUnit(built, symbol) || !distances.length) return undefined;
  const units = [built, symbol].map((name) => `• ${name}: ${unitClass(name).note}`).join('\n');
  return `On ${symbol}, distances can have another unit than on ${built}. They are built as they stand: ${distances.join(', ')}.\n\n${units}`;
}
