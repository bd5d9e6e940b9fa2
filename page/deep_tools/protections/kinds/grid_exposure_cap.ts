import type { Protection } from '../protection';
import code from './grid_exposure_cap.mqh';

export const gridExposureCap: Protection = {
  id: 'grid_exposure_cap',
  priority: 'high',
  category: 'Risk Management — Grid',
  offered: ({ shape, mentions }) =>
    shape.hasGrid && !mentions('GridMaxExposure', 'maxGridLoss', 'GridExposureCap', 'BP_GridCap'),
  card: () => ({
    title: 'Grid Total Exposure Cap',
    desc: 'Stop opening new grid tiers when the total floating loss across all grid positions exceeds the cap. Prevents runaway grid drawdown.',
    impact: 'No new grid levels during a deep open loss — closes nothing. It counts in the account’s currency',
    note: 'Grid-specific — applies to new tier entries only, existing positions unaffected',
  }),
  group: 'Grid Exposure Cap',
  inputs: () => [
    { type: 'bool', name: 'UseGridExposureCap', value: 'true', caption: 'Halt new grid tiers on loss cap' },
    {
      type: 'double',
      name: 'GridMaxFloatingLoss',
      value: '2000.0',
      caption: 'Max floating loss across all grid positions, in account currency',
    },
  ],
  code,
  watchesChart: true,
  guard: () => 'if(!IsGridExposureOK()) return;  // [BLUEPRINT] grid exposure cap',
};
