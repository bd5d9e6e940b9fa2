import type { Protection } from '../protection';
import code from './trailing_stop.mqh';

export const trailingStop: Protection = {
  id: 'trailing_stop',
  priority: 'medium',
  category: 'Trade Management',
  offered: (_, { profile }) => profile.trailAct > 0 && profile.trailDist > 0,
  isPresent: ({ shape, mentions }) =>
    shape.hasBrain || mentions('UseTrailingStop', 'TrailingActivate', 'ManageTrailingStop'),
  presentNote: ({ shape }) => (shape.hasBrain ? 'Skipped — Vodozeva Zavuz already manages trailing stops' : undefined),
  card: ({ profile: { trailAct, trailDist } }, { shape }) => ({
    title: `Trailing Stop — Activate ${trailAct} pts, Trail ${trailDist} pts`,
    desc: `Lock in profits once winning trades reach the activation threshold. Trail by ${trailDist} points behind price.`,
    impact: 'Protects winning trades from full reversal, but can cost much of what they win: test it by itself',
    enabled: false,
    note: shape.hasGrid ? 'Applied to individual grid positions independently' : undefined,
  }),
  group: 'Trailing Stop',
  inputs: ({ profile: { trailAct, trailDist } }) => [
    { type: 'bool', name: 'UseTrailingStop', value: 'true', caption: 'Enable trailing stop' },
    { type: 'double', name: 'TrailingActivatePts', value: String(trailAct), caption: 'Activate after X pts profit' },
    { type: 'double', name: 'TrailingDistancePts', value: String(trailDist), caption: 'Trail distance in points' },
  ],
  code,
  watchesChart: true,
  exitsSingly: true,
  call: 'ManageTrailingStops();  // [BLUEPRINT] trail winning positions',
};
